/*
 * Takes commands from another chat bot, by pasted text or by a Nightbot token, and tells how the
 * import went. The chosen entry of `SOURCES` supplies the texts of the form, and its key is sent
 * along as `source`. `run` posts either the token or the text, and `readAnswer` turns the counts
 * that come back into one message. A failed request ends up in the same line below the button.
 */
import { useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import { sentences } from '#shared/sentences.ts';
import {
  CollapsibleCard,
  Field,
  SecretInput,
  SegmentedControl,
  type Told,
  ToldLine,
} from '../../components/controls/index.ts';
import { SwapLabel } from '../../components/motion/index.ts';
import { fillSlot } from '../../components/widgets/index.ts';
import { comma, msg, t, tp } from '../../i18n/index.ts';
import { apiRequest } from '../../services/api.ts';

/**
 * Held as `msg` texts and put through `t` while drawing, like the labels and hints below.
 */
const LINES = [msg('!discord Join us at discord.gg/yours'), msg('!socials Find me everywhere as @yours')];
const EXPORT = { label: msg('Exported commands (JSON)'), sample: [msg('Paste the exported JSON here')] };

/**
 * A `name` is either a finished element, for brand names that must not be translated, or a message
 * that still has to go through `t`. The keys are sent to the server, so renaming one changes the
 * request.
 */
const SOURCES = {
  nightbot: {
    name: <span translate="no">Nightbot</span>,
    label: msg('Or paste your commands'),
    hint: msg(
      "Nightbot has no export. On its website open Commands, then Custom, select the table's rows, copy them and paste them here.",
    ),
    sample: LINES,
  },
  streamelements: { name: <span translate="no">StreamElements</span>, hint: '', ...EXPORT },
  streamlabs: { name: <span translate="no">Streamlabs Cloudbot</span>, hint: '', ...EXPORT },
  text: {
    name: msg('Plain text'),
    label: msg('Commands, one per line: "!name response"'),
    hint: '',
    sample: LINES,
  },
} as const;
/**
 * Follows the table, so a new entry there also becomes a choice in the control.
 */
type Source = keyof typeof SOURCES;

/**
 * Puts the counts into words. 3 imported and 2 skipped gives one sentence and `ok` true. With 4
 * dropped as well, a second sentence follows and `ok` is false, even though 3 commands did arrive.
 */
function readAnswer({
  imported,
  skipped,
  dropped = 0,
  off = [],
  message,
}: Answer<'POST /api/import/commands'>): Told {
  // Nothing was found at all. 0 imported and 5 skipped does not end here: those commands exist
  // already, so it is told as a normal result.
  if (imported === 0 && skipped === 0 && dropped === 0) {
    return { ok: false, text: message || t('No importable commands found.') };
  }
  const done =
    skipped > 0
      ? tp(
          imported,
          'Imported {count} command, skipped {skipped} (name already exists).',
          'Imported {count} commands, skipped {skipped} (name already exists).',
          { skipped },
        )
      : tp(imported, 'Imported {count} command.', 'Imported {count} commands.');
  // Stays `false` when everything fitted, which adds no sentence and leaves `ok` alone. `unusable`
  // works the same way.
  const rest =
    dropped > 0 &&
    tp(
      dropped,
      "{count} more didn't fit: the bot has as many commands as it can hold.",
      "{count} more didn't fit: the bot has as many commands as it can hold.",
    );
  const unusable =
    off.length > 0 &&
    t("Switched off, since their replies use something that Sendaro Bot doesn't have: {commands}.", {
      commands: off.join(comma()),
    });
  return { ok: !rest && !unusable, text: sentences([done, rest, unusable]) };
}

/** Brings a streamer's commands over from another chat bot. */
export function ImportCommandsCard() {
  const [source, setSource] = useState<Source>('nightbot');
  // Token and pasted text are kept apart, and both outlast a change of source, so switching back
  // and forth loses nothing.
  const [typed, setTyped] = useState('');
  const [data, setData] = useState('');
  const [isRunning, setRunning] = useState(false);
  const [told, setTold] = useState<Told | null>(null);
  const { label, hint, sample } = SOURCES[source];
  const isNightbot = source === 'nightbot';
  // A token left in the field counts only for Nightbot. After a change to plain text this is '',
  // so the text box appears again and the text is what gets sent.
  const token = isNightbot ? typed.trim() : '';
  const hasAny = Boolean(token || data.trim());

  async function run() {
    // The former result goes first, so it can't be taken for that of the import now running.
    setTold(null);
    setRunning(true);
    try {
      // The token wins over pasted text, matching the form, which hides the text box as soon as
      // there is a token. The text is sent as typed; trimming serves just to tell whether there is
      // any.
      const body = token ? { source, token } : { source, data };
      setTold(readAnswer(await apiRequest('POST /api/import/commands', { body })));
    } catch (error) {
      // Caught here, so the line that ends the running state is reached after a failure too.
      setTold({ ok: false, text: (error as Error).message });
    }
    setRunning(false);
  }

  return (
    <CollapsibleCard
      id="dataImport"
      title={t('Import commands')}
      hint={t('Migrate commands from another bot into Sendaro Bot custom commands.')}
    >
      <SegmentedControl
        ariaLabel={t('Import commands')}
        value={source}
        options={(Object.keys(SOURCES) as Source[]).map(value => {
          // Brand names are elements and are used as they are; only a plain string is translated.
          const { name } = SOURCES[value];
          return { value, label: typeof name === 'string' ? t(name) : name };
        })}
        onChange={next => {
          setSource(next);
          // The message belonged to the source chosen before.
          setTold(null);
        }}
      />
      {isNightbot && (
        <Field label={t('Nightbot token')} hintInline={t('Fetches your commands straight from Nightbot.')}>
          <SecretInput
            saved={false}
            placeholder={t('Paste your Nightbot OAuth token')}
            value={typed}
            onChange={setTyped}
          />
        </Field>
      )}
      {!token && (
        <Field label={t(label)} hintInline={t(hint)}>
          <textarea
            className="ui-input"
            rows={5}
            spellCheck={false}
            placeholder={sample.map(line => t(line)).join('\n')}
            value={data}
            onChange={({ target }) => setData(target.value)}
          />
        </Field>
      )}
      <div className="sd-line">
        <button
          type="button"
          className="ui-btn"
          disabled={!hasAny || isRunning}
          aria-busy={isRunning || undefined}
          onClick={run}
        >
          <SwapLabel active={isRunning ? 1 : 0} labels={[t('Import'), t('Importing…')]} />
        </button>
        {!hasAny && !told && (
          <span className="sd-hint">
            {isNightbot ? t('Paste a token or your commands first.') : t('Paste your commands first.')}
          </span>
        )}
      </div>
      <ToldLine told={told} />
      <p className="sd-hint">
        {fillSlot(
          t(
            'Existing commands with the same name are skipped, so re-running is safe. Imported commands land in: {x}',
          ),
          <b>{t('Sendaro Bot → Commands')}</b>,
        )}
      </p>
    </CollapsibleCard>
  );
}
