/*
 * Leads a giveaway through its public moments: an invitation to the chats, a draw, the wheel, and
 * the winner's name in chat. The giveaway itself picks and saves the winner before anything is
 * shown; what follows only decides when and where the name appears. `drawing` admits one draw at a
 * time, and `turning` keeps the newest winner out of `view` while the wheel moves. Posting comes
 * after the wheel has landed, and slow chats are not waited for beyond a limit.
 */
import { setTimeout as wait } from 'node:timers/promises';
import type { Words } from '#shared/amountWords.ts';
import { namedViewer } from '#shared/channelName.ts';
import type { AnnounceResult, GiveawayView } from '#shared/contract/bot.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { own } from '#shared/settings/rules.ts';
import type { Hub, PostChat } from '../../../hub/index.ts';
import { type SendMeta, wordsOfName } from '../../../platforms/index.ts';
import type { Giveaway, GiveawayEntry, NewGiveaway } from './index.ts';

/** After the wheel has come to rest. */
const PAUSE_MS = 400;
/** Chats that take longer hear of it while the giveaway goes on. */
const TOLD_MS = 2000;

interface Deps {
  giveaway: Giveaway;
  postChat: PostChat;
  maySay: Hub['maySay'];
  /** Those where apps may post at all. */
  platforms: readonly string[];
  canPost(platform: string): boolean;
  wheel: {
    /** On some overlay. */
    isOpen(): boolean;
    isSpinning(): boolean;
    /**
     * Refusing is an answer, not an exception: its error becomes the reason why the wheel was
     * skipped, and the draw goes on.
     */
    reveal(
      labels: readonly string[],
      winnerIndex: number,
    ): { ok: true; durationMs: number } | { ok: false; error: string };
  };
  /**
   * Words for the chats; `t` is for what the streamer's page is told.
   */
  viewerWords: Pick<Words, 't'>;
  t: Translate;
}

/** The giveaway as everybody sees it: announced in the chats, its winner revealed by the wheel. */
export function createGiveawayShow(deps: Deps) {
  const { giveaway, postChat, maySay, platforms, canPost, wheel, viewerWords, t } = deps;
  let drawing = false;
  /** The wheel turns: neither the page nor chat names its winner before it lands. */
  let turning = false;

  // Hides exactly one winner while the wheel turns, which is right only because no second draw can
  // start meanwhile. With 2 entrants and one just drawn, it still says 2 remaining.
  const view = (): GiveawayView => ({
    ...giveaway.status(turning ? 1 : 0),
    canAnnounce: platforms.filter(canPost),
    wheelOpen: wheel.isOpen(),
  });

  const announce = (
    text: string,
    chats: readonly string[],
    meta: Pick<SendMeta, 'words' | 'isPast'>,
  ): Promise<AnnounceResult[]> =>
    Promise.all(
      [...new Set(chats)].filter(canPost).map(platform => {
        // `postChat` has to report a failure as `ok: false`: a rejection would reject the results
        // of all chats together.
        const told = postChat(platform, text, { ...meta, kind: 'giveaway', isAhead: true }).then(
          ({ ok, filtered, error = 'not sent' }) => ({
            platform,
            ok,
            error: ok ? '' : filtered ? t('your filters remove the name of the winner') : error,
          }),
        );
        const waiting = { platform, ok: false, error: t('it follows within a minute'), waits: true as const };
        // The post isn't cancelled when the time is up, it may still go out later; only the answer
        // stops waiting. The timer doesn't keep the process alive.
        return Promise.race([told, wait(TOLD_MS, waiting, { ref: false })]);
      }),
    );

  /** Ends when the wheel has landed. Answers why it didn't turn; empty when it did. */
  async function reveal(winner: GiveawayEntry): Promise<string> {
    if (!wheel.isOpen()) return t('no wheel overlay is open (add the Spin wheel source in OBS)');
    // Relies on the winner being drawn already: the giveaway then leaves them out of the others
    // and adds them once. If nobody else remains, there is one label and no spin.
    const { labels, winnerIndex } = giveaway.wheelSlices(winner);
    if (labels.length < 2) return t('there is only one person left in the draw');
    if (wheel.isSpinning()) return t('the wheel is already spinning');
    // A name the filters hold back is masked, not removed, so `winnerIndex` still points at the
    // right slice.
    const shown = labels.map(name => (maySay('stream', wordsOfName(name)) ? name : '•••'));
    const spin = wheel.reveal(shown, winnerIndex);
    if (!spin.ok) return spin.error;
    // Nothing is awaited between drawing the winner and this line, so no `view` can come in
    // between and give the name away. If the wheel refuses, this stays false and the winner shows
    // at once.
    turning = true;
    await wait(spin.durationMs + PAUSE_MS, undefined, { ref: false });
    turning = false;
    return '';
  }

  async function draw({ reveal: onWheel, quiet }: { reveal: boolean; quiet: boolean }) {
    // Final and on the disk from here on. Whatever keeps the wheel or a chat from telling it,
    // nobody is drawn instead.
    const winner = giveaway.draw();
    if (!winner) {
      const error = giveaway.status().count
        ? t('Everyone who entered has already won. Reset to start a new giveaway.')
        : t('Nobody has entered yet.');
      return { ok: false as const, error };
    }
    const revealSkipped = onWheel ? await reveal(winner) : '';
    const name = namedViewer(winner.name);
    // The winner's chat comes first and appears again among the others; `announce` drops the
    // repeat. A winner on Kick with entrants on Twitch and Kick gives Kick, Twitch.
    const chats = [winner.platform, ...giveaway.platforms()];
    return {
      ok: true as const,
      winner: winner.name,
      platform: winner.platform,
      announced: quiet
        ? []
        : await announce(viewerWords.t('🎉 Winner: @{user}! Congrats!', { user: name }), chats, {
            words: { others: [name] },
          }),
      revealed: onWheel && !revealSkipped,
      revealSkipped,
      remaining: giveaway.status().remaining,
    };
  }

  return {
    view,
    async open(wanted: NewGiveaway) {
      const { keyword, rules, openedAt } = giveaway.open(wanted);
      const invitation =
        rules.who === 'subs'
          ? viewerWords.t('🎉 Giveaway open! Type {keyword} to enter (subscribers and members only).', {
              keyword,
            })
          : viewerWords.t('🎉 Giveaway open! Type {keyword} to enter.', { keyword });
      const announced = await announce(
        invitation,
        platforms.filter(platform => own(rules.platforms, platform) !== false),
        { words: 'ours', isPast: () => !giveaway.invites(openedAt) },
      );
      // Read after the announcements, so it includes whoever entered while they were going out.
      return { ...view(), announced };
    },
    /** One at a time. */
    async draw(how: { reveal: boolean; quiet: boolean }) {
      if (drawing) return { ok: false as const, error: t('A draw is already in progress.') };
      drawing = true;
      try {
        // The `await` matters: without it `finally` would run at once and let in a second draw
        // while the wheel still turns. With it, the lock is held to the end and freed even if the
        // draw throws.
        return await draw(how);
      } finally {
        drawing = false;
      }
    },
  };
}
export type GiveawayShow = ReturnType<typeof createGiveawayShow>;
