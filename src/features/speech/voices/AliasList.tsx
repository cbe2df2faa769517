/*
 * Lists the voice aliases and lets the streamer add, test, hide, edit and remove them. The
 * settings are the one source: handlers build new arrays or patches and hand them to `writeCfg`,
 * and the rows follow from the changed settings. `AliasList` itself keeps just two ids, that of
 * the open editor and, through `useVoiceTest`, that of the voice under test. Rows get both as
 * booleans, so opening one editor closes the other.
 */
import { Eye, EyeOff, Pencil, Plus } from 'lucide-react';
import { useState } from 'react';
import { changeById } from '#shared/byId.ts';
import type { VoiceAlias } from '#shared/settings/nativeTts.ts';
import { ARRAY_MAX_LEN } from '#shared/settings/schema.ts';
import { prettyVoiceName } from '#shared/speechCatalog.ts';
import {
  DeleteButton,
  IconButton,
  MutedText,
  SectionCard,
  StatusPill,
  tellIfFull,
} from '../../../components/controls/index.ts';
import { toast } from '../../../components/layers/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest, isUnreached } from '../../../services/api.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { engineName, engineOf, useEngines, voicelessText } from '../engines.ts';
import { tellIfUnheard } from '../obsSource.ts';
import { useLostVoices } from '../useLostVoices.ts';
import { type Speech, useSpeech } from '../useSpeech.ts';
import { AliasEditor } from './AliasEditor.tsx';
import { newAlias, withoutAlias } from './aliases.ts';
import { whySilent } from './whySilent.ts';

/**
 * One line of facts, with whatever is at its usual value left out. Rate 2, pitch 0 and volume 80
 * give the voice, the engine, 'faster' and 'volume 80%'; the pitch adds nothing.
 */
function summaryOf({ voice, engine, volume = 100, ...alias }: VoiceAlias) {
  const changes = engineOf(engine);
  // A rate or pitch counts only if the engine has a range for it. A value left from an earlier
  // engine is read from `{}` instead, becomes 0 and isn't mentioned.
  const { rate = 0 } = changes?.rate ? alias : {};
  const { pitch = 0 } = changes?.pitch ? alias : {};
  return [
    voice ? prettyVoiceName(voice) : voicelessText(engine, t('(no voice)')),
    t(engineName(engine)),
    rate > 0 && t('faster'),
    rate < 0 && t('slower'),
    pitch > 0 && t('higher'),
    pitch < 0 && t('lower'),
    volume !== 100 && t('volume {vol}%', { vol: volume }),
  ]
    .filter(Boolean)
    .join(' · ');
}

/**
 * Speaks a test line and remembers whose, so that row's button can wait. The order is: save,
 * speak, then tell if nothing plays the sound.
 */
function useVoiceTest() {
  const { saved } = useSpeech();
  // Holds an alias id; '' means that no test runs.
  const [testing, setTesting] = useState('');
  async function test({ id, name = '' }: VoiceAlias) {
    setTesting(id);
    try {
      const body = { aliasId: id, text: t('Hello, this is {name}.', { name }) };
      // The request names the voice by its id alone, and speech goes by the stored settings. An
      // edit made a moment ago has to be saved first, or the old voice would be heard. If saving
      // gives false, no test is asked for.
      if (await saved()) {
        await apiRequest('POST /api/native-tts/test', { body });
        // Reached only once the test request has succeeded. An error from here ends in the same
        // toast as one from the request.
        await tellIfUnheard();
      }
    } catch (error) {
      // An app that can't be reached gets its own text. Any other error speaks for itself, and
      // `||` also replaces an empty message with the general advice.
      toast.error(
        isUnreached(error)
          ? t("The test voice didn't play. Check that Sendaro is still running.")
          : (error as Error).message ||
              t("The test voice didn't play. Try again, or pick a different voice."),
      );
    }
    // The catch above doesn't rethrow, so the button is freed after a failure and after a save
    // that gave false, too.
    setTesting('');
  }
  return { testing, test };
}

/**
 * `isTesting` and `isOpen` are decided by the list; the row only reports clicks.
 */
interface RowProps {
  alias: VoiceAlias;
  cfg: Speech;
  lost: readonly string[];
  isTesting: boolean;
  onTest: () => void;
  isOpen: boolean;
  onToggle: () => void;
}

function AliasRow({ alias, cfg, lost, isTesting, onTest, isOpen, onToggle }: RowProps) {
  const { writeCfg } = useSpeech();
  const { id, name } = alias;
  // With no default chosen, the first alias is it. That comparison is by identity, so `alias` has
  // to be the very object from `cfg.aliases`, not a copy. If the chosen id belongs to no alias, no
  // row gets the pill.
  const isDefault = cfg.defaultAliasId ? cfg.defaultAliasId === id : cfg.aliases[0] === alias;
  const isHidden = cfg.ignoredAliasIds.includes(id);
  const summary = summaryOf(alias);
  // Falsy for a voice that can speak, otherwise a pair: the pill's text, then its longer
  // explanation.
  const silent = whySilent(alias, cfg, lost);
  const eyeLabel = isHidden ? t('Make pickable via !voice') : t('Hide from !voice');
  const editLabel = isOpen ? t('Close the editor') : t('Edit this voice');

  // The eye adds this id to `ignoredAliasIds` or filters it out, always into a new array. Removal
  // hands the whole `cfg` to `withoutAlias`, since the id may also stand in the default, the
  // highlight and the ignored list. The editor's patches are merged by id, so they still hit the
  // right alias after the order changes.
  return (
    <li className="sd-well sd-stack">
      <div className="sd-line speech-head">
        <div className="voice-name" translate="no">
          <b>{name || t('(unnamed)')}</b>
          <span className="sd-hint" title={summary}>
            {summary}
          </span>
        </div>
        {silent && (
          <StatusPill tone="danger" title={silent[1]}>
            {silent[0]}
          </StatusPill>
        )}
        {isDefault && <StatusPill tone="accent">{t('Default')}</StatusPill>}
        {cfg.highlightAliasId === id && <StatusPill tone="accent">{t('Highlight')}</StatusPill>}
        {isHidden && <StatusPill>{t('Ignored')}</StatusPill>}
        <span className="voice-buttons">
          <button
            type="button"
            className="ui-btn-secondary ui-btn-sm"
            title={
              name ? t('Speak a test line with {name}', { name }) : t('Speak a test line with this voice')
            }
            disabled={isTesting}
            onClick={onTest}
          >
            {isTesting ? '…' : t('Test')}
          </button>
          <IconButton
            small
            icon={isHidden ? EyeOff : Eye}
            iconSize={15}
            aria-pressed={isHidden}
            title={eyeLabel}
            onClick={() =>
              writeCfg({
                ignoredAliasIds: isHidden
                  ? cfg.ignoredAliasIds.filter(one => one !== id)
                  : [...cfg.ignoredAliasIds, id],
              })
            }
          />
          <IconButton
            small
            icon={Pencil}
            iconSize={15}
            title={editLabel}
            aria-expanded={isOpen}
            onClick={onToggle}
          />
          <DeleteButton
            small
            title={t('Remove this voice')}
            confirmTitle={t('Click again to remove this voice')}
            onConfirm={() => writeCfg(withoutAlias(cfg, id))}
          />
        </span>
      </div>
      <Collapse show={isOpen}>
        <AliasEditor
          alias={alias}
          switches={cfg.engines}
          change={patch => writeCfg({ aliases: changeById(cfg.aliases, id, patch) })}
        />
      </Collapse>
    </li>
  );
}

/** The voices that the streamer made, which everybody and everything else picks from. */
export function AliasList() {
  const { cfg, writeCfg } = useSpeech();
  const engines = useEngines();
  // The id of the alias whose editor is open, or ''. An id left behind by a removed alias matches
  // no row and does nothing.
  const [open, setOpen] = useState('');
  const { testing, test } = useVoiceTest();
  const lost = useLostVoices();
  const { aliases } = cfg;

  function add() {
    // Asked before anything is made, so a full list stays as it is and the streamer is told.
    if (tellIfFull(aliases, ARRAY_MAX_LEN)) return;
    const alias = newAlias(aliases, engines ?? []);
    writeCfg({ aliases: [...aliases, alias] });
    // Opens the new voice at once, as it still needs a look at its name and voice.
    setOpen(alias.id);
  }

  // A default can be chosen from two voices on, as a single one leaves no choice. The text for an
  // empty list promises the Microsoft voice only if the 'edge' engine is there; while the engines
  // load, it speaks of the computer's own voice.
  return (
    <SectionCard
      title={t('Voice aliases')}
      action={
        aliases.length > 1 && (
          <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={() => openTab('ttsEngine')}>
            {t('Choose the default voice')}
          </button>
        )
      }
      hint={t(
        "The voice catalog your viewers see. Click the eye icon to hide an alias from !voice (viewers can't pick it, but it can still be used for redeems, defaults and highlights).",
      )}
    >
      {aliases.length === 0 ? (
        <MutedText>
          {engines?.some(({ id }) => id === 'edge')
            ? t(
                'No voices yet. Click "Add voice" to start with a free natural Microsoft voice (Andrew): no API key, nothing to install. Prefer fully offline? Switch the engine to {engine}.',
                { engine: t(engineName('sapi')) },
              )
            : t(
                'No voices yet. Click "Add voice" to start with your computer\'s own voice: no API key, nothing to install.',
              )}
        </MutedText>
      ) : (
        <ul className="sd-stack">
          {aliases.map(alias => (
            <AliasRow
              key={alias.id}
              alias={alias}
              cfg={cfg}
              lost={lost}
              isTesting={testing === alias.id}
              onTest={() => test(alias)}
              isOpen={open === alias.id}
              onToggle={() => setOpen(open === alias.id ? '' : alias.id)}
            />
          ))}
        </ul>
      )}
      <button type="button" className="ui-btn" onClick={add}>
        <Plus size={14} aria-hidden="true" />
        {t('Add voice')}
      </button>
    </SectionCard>
  );
}
