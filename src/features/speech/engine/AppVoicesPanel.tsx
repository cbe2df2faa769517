/*
 * Puts together the settings for the app's own speech: output, default voices, saved clips and
 * voice services. The card for default voices is built here and the others are imported. It reads
 * the shared speech settings from useSpeech and writes each change back at once, one field at a
 * time, so there is no draft and no save button.
 */
import { Field, SectionCard, SelectMenu, SwitchRow } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { useSpeech } from '../useSpeech.ts';
import { OutputCard } from './OutputCard.tsx';
import { SaveClipsCard } from './SaveClipsCard.tsx';
import { VoiceServicesCard } from './VoiceServicesCard.tsx';

function DefaultVoicesCard() {
  const { cfg, writeCfg } = useSpeech();
  // Both menus share these options. The choice is stored by id, so renaming a voice doesn't lose
  // it, and a voice without a name still gets a label that can be seen and picked.
  const voices = cfg.aliases.map(({ id, name }) => ({ value: id, label: name || t('(unnamed)') }));
  // Each menu puts an entry for "no choice" before the voices: the default falls back to the first
  // voice, the highlight to no override. With no voices yet, that entry is the only one.
  return (
    <SectionCard
      title={t('Default voices')}
      action={
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openTab('ttsVoices')}>
          {t('Add or change voices')}
        </button>
      }
      hint={t(
        "The default voice is used for everyone who hasn't picked their own with !voice. The highlight voice takes over for mod, sub and broadcaster messages.",
      )}
    >
      <div className="speech-fields">
        <Field label={t('Default voice')}>
          <SelectMenu
            size="md"
            value={cfg.defaultAliasId}
            options={[{ value: '', label: t('(your first voice)') }, ...voices]}
            onChange={defaultAliasId => writeCfg({ defaultAliasId })}
          />
        </Field>
        <Field
          label={t('Highlight voice')}
          hint={t('Used for mod, sub and broadcaster messages. Empty = no override.')}
        >
          <SelectMenu
            size="md"
            value={cfg.highlightAliasId}
            options={[{ value: '', label: t('(none)') }, ...voices]}
            onChange={highlightAliasId => writeCfg({ highlightAliasId })}
          />
        </Field>
      </div>
      <SwitchRow
        label={t('Highlight applies to everyone')}
        hint={t(
          'When on, the highlight voice overrides ALL chatters: useful for one consistent voice across the board.',
        )}
        checked={cfg.highlightAlways}
        onChange={highlightAlways => writeCfg({ highlightAlways })}
      />
    </SectionCard>
  );
}

/** The app's own speech. */
export const AppVoicesPanel = () => (
  <>
    <OutputCard />
    <DefaultVoicesCard />
    <SaveClipsCard />
    <VoiceServicesCard />
  </>
);
