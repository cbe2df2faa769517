/*
 * Sends a text of the streamer's choice to one chat and shows how it went. The result state drives
 * the whole flow: null before the first try, 'sending' while the request runs, then an object with
 * the outcome. Pending settings are saved before the request, so the order inside send matters.
 */
import { useState } from 'react';
import type { PlatformId } from '#shared/platforms/ids.ts';
import { Form, PlatformIcon, SelectMenu } from '../../../components/controls/index.ts';
import { t, viewerWords } from '../../../i18n/index.ts';
import { apiRequest } from '../../../services/api.ts';
import { useBot } from '../useBot.ts';
import type { Chat } from './chats.ts';

/** Sends a line as the bot sends its replies. */
export function TestLine({ chats }: { chats: readonly Chat[] }) {
  const { saved } = useBot();
  // Null until the streamer picks a chat.
  const [chosen, setChosen] = useState<PlatformId | null>(null);
  // The first text comes from viewerWords, as it is meant for the chat, while the labels around it
  // use t.
  const [text, setText] = useState(() => viewerWords.t('Hello chat from Sendaro Bot 👋'));
  const [result, setResult] = useState<{ ok: boolean; error?: string } | 'sending' | null>(null);
  // Falls back to the first chat when nothing is chosen or the chosen one has left the list, and
  // is undefined only for an empty list.
  const platform = (chats.find(({ id }) => id === chosen) ?? chats[0])?.id;
  const canSend = text.trim() !== '' && result !== 'sending';

  // Repeats the button's check, so a submit while one is under way is dropped. A failed save skips
  // the request and ends as a plain failure, and a rejected request becomes a result with its
  // message, so the form never stays stuck on 'sending' because of it.
  async function send() {
    if (!canSend || !platform) return;
    setResult('sending');
    // A chat that was switched on a moment ago must be on there too.
    const done = (await saved())
      ? await apiRequest('POST /api/chat-events/send', { body: { platform, text, asBot: true } }).catch(
          (error: Error) => ({ ok: false, error: error.message }),
        )
      : { ok: false };
    setResult(done);
  }

  // A failure without a message, such as a save that didn't work, reads "✕ Failed".
  function words() {
    if (!result) return t('Goes out like a command reply and shows in the Log.');
    if (result === 'sending') return t('Sending…');
    return result.ok ? t('✓ Delivered') : `✕ ${result.error || t('Failed')}`;
  }

  return (
    <Form className="sd-line bot-test" onSubmit={send}>
      <SelectMenu
        size="md"
        ariaLabel={t('Chat')}
        value={platform}
        options={chats.map(({ id, label }) => ({
          value: id,
          label,
          icon: <PlatformIcon platform={id} size={16} isNamed />,
        }))}
        onChange={setChosen}
      />
      <input
        className="ui-input"
        aria-label={t('Message')}
        placeholder={t('Hello chat!')}
        maxLength={500}
        value={text}
        onChange={({ target }) => setText(target.value)}
      />
      <button type="submit" className="ui-btn" disabled={!canSend}>
        {t('Send')}
      </button>
      <p
        className="sd-hint"
        role="status"
        data-result={result === null || result === 'sending' ? undefined : result.ok}
      >
        {words()}
      </p>
    </Form>
  );
}
