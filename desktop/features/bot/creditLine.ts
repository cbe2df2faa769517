/*
 * Posts one credit message per stream to the chats that the settings allow. A session start arms a
 * timer that runs the posting, and a session end clears it. The settings are read anew at each
 * step, so a switch flipped while the timer runs still counts.
 */
import type { Words } from '#shared/amountWords.ts';
import type { PostChatResult } from '#shared/contract/bot.ts';
import { own } from '#shared/settings/rules.ts';
import { creditText } from '#shared/settings/usualWords.ts';
import type { PostChat } from '../../hub/index.ts';
import type { Store } from '../../store/index.ts';

const DELAY_MS = 10 * 60_000;
const PLATFORMS = ['twitch', 'tiktok', 'kick', 'youtube'];

interface Deps {
  store: Pick<Store, 'settings'>;
  postChat: PostChat;
  viewerWords: Pick<Words, 't'>;
}

/** Names the app in chat once a stream, where the streamer agreed to it. */
export function createCreditLine({ store, postChat, viewerWords }: Deps) {
  let timer: NodeJS.Timeout | undefined;
  let posted = false;

  function targets() {
    const { enabled, platforms, creditLine } = store.settings.sendaroBot;
    if (!enabled || !creditLine.enabled) return [];
    return PLATFORMS.filter(platform => own(platforms, platform) && own(creditLine.platforms, platform));
  }

  /** Once is once: what a platform refused is not tried again. */
  async function post() {
    const platforms = posted ? [] : targets();
    // Set before the first await, so a second call during sending finds nothing to do. Without
    // targets it stays false, and a later call can still post.
    if (platforms.length > 0) posted = true;
    const results: (PostChatResult & { platform: string })[] = [];
    const text = creditText(viewerWords);
    for (const platform of platforms) {
      // Turns true once the platform is switched off after the loop began.
      const isPast = () => !targets().includes(platform);
      const answer = await postChat(platform, text, { words: 'ours', kind: 'credit', isPast });
      results.push({ platform, ...answer });
    }
    return results;
  }

  const stop = () => clearTimeout(timer);

  return {
    onSessionStart(delayMs = DELAY_MS) {
      // A repeated start would otherwise leave two timers running.
      stop();
      posted = false;
      timer = setTimeout(post, delayMs).unref();
    },
    onSessionEnd: stop,
    targets,
    post,
    stop,
  };
}
