/*
 * Sends one line to several chats and keeps what became of it. send first asks how long each chat
 * has to wait, then posts to the prompt ones together and waits for their answers. Chats with a
 * longer wait go through follow, which runs on by itself, keeps its entry in late and reports a
 * failure as a toast.
 */
import { useRef, useState } from 'react';
import { toast } from '../../../components/layers/index.ts';
import { t } from '../../../i18n/index.ts';
import { apiRequest, postJson } from '../../../services/api.ts';
import type { HomeConnectionRow } from '../connectionRows.ts';
import { cutIn, type Failed, failedText, type Late, type Sent } from './targets.ts';

/** Nobody waits long for this. */
const SOON_MS = 1500;

/** Null: it is in the chat. */
async function post(row: HomeConnectionRow, text: string, chats: string[]): Promise<Failed | null> {
  const answer = await postJson('POST /api/chat-events/send', { body: { platform: row.key, text, chats } });
  if (answer === null) return { row, error: t('no response') };
  if ('ok' in answer && answer.ok) return null;
  // An answer without an error text gives an empty string, and failedText then leaves out the
  // brackets.
  return { row, error: 'error' in answer ? String(answer.error ?? '') : '' };
}

/** Sends a line to several chats. One refusal stops no other chat, and neither does one that takes a line a minute. */
export function useSending() {
  const [isSending, setSending] = useState(false);
  const [sent, setSent] = useState<Sent | null>(null);
  const [late, setLate] = useState<readonly Late[]>([]);
  // A ref changes at once, while isSending stays old until the next render. A second call in
  // between is thus turned away.
  const isBusy = useRef(false);

  async function follow(one: Late, text: string, chats: string[]) {
    setLate(all => [...all, one]);
    const failed = await post(one.row, text, chats);
    // Compared by object, not by platform, because one chat can have several lines waiting.
    setLate(all => all.filter(other => other !== one));
    // By then the streamer has another line in mind.
    if (failed) toast.error(failedText(failed));
  }

  return {
    isSending,
    sent,
    late,
    forget: () => setSent(null),
    /** False when no chat has taken it. */
    async send(text: string, to: readonly HomeConnectionRow[]) {
      if (isBusy.current) return false;
      isBusy.current = true;
      setSending(true);
      setSent(null);
      // If the waits can't be fetched, each counts as 0 and every chat is posted to as a prompt
      // one.
      const { waits } = await apiRequest('GET /api/chat-events/waits').catch(() => ({
        waits: {} as Record<string, number>,
      }));
      const chats = to.map(({ key }) => key);
      const waitOf = ({ key }: HomeConnectionRow) => waits[key] ?? 0;
      // A wait of 1500 ms is still prompt and holds up the result; 1501 ms makes the chat follow
      // later.
      const following = to.filter(row => waitOf(row) > SOON_MS);
      for (const row of following) void follow({ row, at: Date.now() + waitOf(row) }, text, chats);
      const prompt = to.filter(row => !following.includes(row));
      const failed = (await Promise.all(prompt.map(row => post(row, text, chats)))).filter(
        one => one !== null,
      );
      const taken = prompt.filter(row => failed.every(one => one.row !== row));
      const cut = cutIn([...taken, ...following], text);
      // If all chats follow later and none cuts the line, sent stays null and only the countdown
      // tells of it.
      if (prompt.length + cut.length > 0) setSent({ to: taken, failed, cut });
      setSending(false);
      isBusy.current = false;
      // A chat that follows counts as taken before its answer is known, so the box may be cleared.
      return taken.length + following.length > 0;
    },
  };
}
