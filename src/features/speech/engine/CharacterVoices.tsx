/*
 * Draws the switch for multi-character speech and, while it is on, the tags of the chosen voices
 * and a menu to add more. The component keeps no state of its own: the list lives in the settings
 * passed as monster, and an edit goes out through change as a patch, so the view moves on only
 * once the parent passes new settings back. The menu is built from options, but a picked id is
 * looked up in voices, which supplies the name to store.
 */
import { X } from 'lucide-react';
import type { MonsterVoice } from '#shared/contract/speech.ts';
import type { Settings } from '#shared/settings/index.ts';
import {
  ConfirmButton,
  MutedText,
  SelectMenu,
  type SelectOption,
  SwitchRow,
  tellIfFull,
} from '../../../components/controls/index.ts';
import { fillSlot } from '../../../components/widgets/index.ts';
import { t } from '../../../i18n/index.ts';

type Monster = Settings['ttsmonster'];

/**
 * Limit handed to tellIfFull together with the current list; a truthy answer there ends add before
 * anything is written.
 */
const MOST = 50;

interface CharacterVoicesProps {
  voices: readonly MonsterVoice[];
  options: readonly SelectOption<string>[];
  monster: Monster;
  change: (patch: Partial<Monster>) => void;
}

/** Voices that take over where a chat line names them. */
export function CharacterVoices({ voices, options, monster, change }: CharacterVoicesProps) {
  const { multiVoiceEnabled, multiVoiceVoices: characters } = monster;
  // Compares ids, not names, so two voices that share a name can both be added. The menu uses it
  // to hide chosen voices, and add uses it to refuse duplicates.
  const isAdded = (id: string) => characters.some(({ voiceId }) => voiceId === id);

  function add(id: string) {
    // An id that voices doesn't hold finds nothing, and the next line then drops the pick.
    const voice = voices.find(({ voice_id }) => voice_id === id);
    // The order matters: an unknown or already added id ends quietly, and tellIfFull is asked only
    // about a voice that could really be added.
    if (!voice || isAdded(id) || tellIfFull(characters, MOST)) return;
    // The name is stored beside the id, so the tags can be drawn without looking into voices
    // again. A new array is built because the old one belongs to the settings.
    change({ multiVoiceVoices: [...characters, { voiceId: id, voiceName: voice.name }] });
  }

  return (
    <div className="sd-well sd-stack">
      <SwitchRow
        label={t('Multi-character voices')}
        hint={t(
          'Splits messages like "Brian: hello Gorvin: yes" into parts per character. Each chosen voice plays only its own lines; text without a name in front uses the default voice above.',
        )}
        checked={multiVoiceEnabled}
        onChange={on => change({ multiVoiceEnabled: on })}
      />
      {multiVoiceEnabled && (
        <>
          <div>
            <b className="ui-label">{t('Recognized character voices')}</b>
            <p className="sd-hint">
              {t(
                "Pick which voices switch the speaker. The exact name shown here is what viewers must type in chat (for example, typing {typed} matches a voice named {name}). Upper and lower case don't matter.",
                { typed: '“Brian:”', name: '“Brian”' },
              )}
            </p>
          </div>
          {characters.length === 0 ? (
            <MutedText>{t('No voices added yet: pick one below.')}</MutedText>
          ) : (
            <ul className="sd-tags">
              {characters.map(({ voiceId, voiceName: name }) => (
                <li key={voiceId} className="sd-tag">
                  <span translate="no">{name}</span>
                  <ConfirmButton
                    className=""
                    title={t('Remove {name}', { name })}
                    confirmTitle={t('Click again to remove {name}', { name })}
                    onConfirm={() =>
                      change({ multiVoiceVoices: characters.filter(one => one.voiceId !== voiceId) })
                    }
                  >
                    <X size={12} aria-hidden="true" />
                  </ConfirmButton>
                </li>
              ))}
            </ul>
          )}
          <SelectMenu
            size="md"
            ariaLabel={t('Add a character voice')}
            value=""
            disabled={options.length === 0}
            options={[
              { value: '', label: t('+ Add a character voice…') },
              ...options.filter(({ value }) => !isAdded(value)),
            ]}
            onChange={add}
          />
          <p className="sd-hint">
            {fillSlot(
              t(
                'Example: with Brian and Gorvin added, a viewer typing {x} plays Brian saying "I\'m ready", then Gorvin saying "Indeed". Anything without a name in front is read in the default voice.',
              ),
              <code>Brian: I'm ready Gorvin: Indeed</code>,
            )}
          </p>
        </>
      )}
    </div>
  );
}
