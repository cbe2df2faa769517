/*
 * Sends a typed message with the current settings to the server's test route and shows what the
 * filters would do with it. Text, role and platform go into useVerdict, which waits for a pause in
 * typing and returns the latest answer, or null for a blank message. wordsOf then turns that
 * answer into a tone and a sentence for the notice.
 */
import { type ReactNode, useEffect, useState } from 'react';
import type { Answer } from '#shared/contract/index.ts';
import { CollapsibleCard, Notice, type NoticeTone, SelectMenu } from '../../../components/controls/index.ts';
import { t } from '../../../i18n/index.ts';
import { useConnected } from '../../../live/useConnected.ts';
import { apiRequest } from '../../../services/api.ts';
import { optionsOf, PERMISSIONS } from '../parts/choices.ts';
import { BotRow } from '../parts/rows.tsx';
import { useBot } from '../useBot.ts';
import { type AutoMod, FILTERS } from './filters.ts';
import { catchSentence, OffNote } from './verdicts.tsx';

/**
 * Each change of input restarts this wait, so five letters typed 100 ms apart cause one request,
 * 300 ms after the last.
 */
const TYPING_RESTS_MS = 300;

/**
 * A failed request becomes one more state, so wordsOf can handle it in the same switch as the
 * server's own.
 */
type Verdict = Answer<'POST /api/bot/automod/test'> | { state: 'error'; error: string };

/** What becomes of the message under the rules as the page shows them. */
function useVerdict(text: string, role: string, platform: string, autoMod: AutoMod) {
  const [verdict, setVerdict] = useState<Verdict | null>(null);
  // Effect dependencies are compared by identity, so a new autoMod object with the same content
  // would cause another request. A string is compared by content.
  const rules = JSON.stringify(autoMod);
  useEffect(() => {
    if (!text.trim()) {
      setVerdict(null);
      return;
    }
    // clearTimeout can't call back a request already sent. If the answer to "hel" arrives after
    // the one to "hello", this flag, lowered by the cleanup, keeps it from replacing the newer
    // verdict.
    let isNewest = true;
    const timer = setTimeout(async () => {
      const answer = await apiRequest('POST /api/bot/automod/test', {
        body: { text, role, platform, autoMod: JSON.parse(rules) },
      }).catch((error: Error) => ({ state: 'error' as const, error: error.message }));
      if (isNewest) setVerdict(answer);
    }, TYPING_RESTS_MS);
    return () => {
      isNewest = false;
      clearTimeout(timer);
    };
  }, [text, role, platform, rules]);
  return verdict;
}

function wordsOf(verdict: Verdict, autoMod: AutoMod): [NoticeTone, ReactNode] {
  switch (verdict.state) {
    case 'triggered':
      return ['danger', catchSentence(verdict)];
    case 'exempt':
      return [
        'info',
        t('Exempt: {role}+ are not auto-moderated. Lower the test role to check filters.', {
          role: verdict.permitRole,
        }),
      ];
    // An Error can carry an empty message, which || replaces and ?? would not.
    case 'error':
      return ['attention', t('Error: {error}', { error: verdict.error || t('failed') })];
    // States not named above count as uncaught. The switches then tell a message that passed the
    // filters from one that met none.
    default:
      return autoMod.ai.enabled || FILTERS.some(({ key }) => autoMod[key].enabled)
        ? ['success', t('Nothing catches this message, so it stays in chat.')]
        : [
            'warning',
            t('Every filter is off, so nothing is caught. Turn on a filter above, like Links, to test it.'),
          ];
  }
}

/** Tries the filters on one message. */
export function ModerationTester() {
  const { autoMod } = useBot().bot;
  const [role, setRole] = useState<(typeof PERMISSIONS)[number]['value']>('everyone');
  const [text, setText] = useState('');
  const connected = useConnected();
  // Where the filters are at work, if anywhere.
  const platform = connected.find(id => autoMod.platforms[id]) ?? 'twitch';
  const verdict = useVerdict(text, role, platform, autoMod);
  // Without a verdict both stay undefined, and the notice that uses them isn't drawn.
  const [tone, words] = verdict ? wordsOf(verdict, autoMod) : [];
  return (
    <CollapsibleCard
      id="modTest"
      title={t('Test a message')}
      hintInline={t(
        'See which filter would catch a message. Nobody is moderated. Trusted roles skip the filters, so pick who is typing.',
      )}
    >
      <BotRow label={t('Typed by')}>
        <SelectMenu size="md" value={role} options={optionsOf(PERMISSIONS)} onChange={setRole} />
      </BotRow>
      <BotRow label={t('Message')}>
        <input
          className="ui-input"
          autoComplete="off"
          placeholder={t('Type a test message…')}
          value={text}
          onChange={({ target }) => setText(target.value)}
        />
      </BotRow>
      {verdict && (
        <Notice tone={tone} role="status">
          {words}
        </Notice>
      )}
      {verdict && 'off' in verdict && verdict.off && <OffNote />}
    </CollapsibleCard>
  );
}
