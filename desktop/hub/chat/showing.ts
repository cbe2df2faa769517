/*
 * Builds the steps around the moment when pages see a message: reward titles and the audience are
 * noted, moderation may end the road, and `show` numbers, remembers and broadcasts what is left.
 * `autoModerate` also leaves `cloudBot` on the object shared by the steps of one message, which
 * later steps read to stay out of the cloud bot's way. Slow work, such as a greeting or the
 * model's verdict, is started through `quietly` and not awaited, so it does not hold the message
 * up.
 */
import { ROLE_RANK, rankOf } from '../../platforms/botRules/index.ts';
import { END, type RoadDeps, type Step } from './road.ts';

const TITLES_MAX = 200;
const GREETED_BY_DEFAULT: Record<string, boolean> = { twitch: true, tiktok: true, kick: true, youtube: true };

/** History, moderation, and the moment when every page sees the message. */
export function createShowing(deps: RoadDeps) {
  const {
    store,
    features,
    tell,
    broadcast,
    broadcastSettings,
    buffers,
    audience,
    outbound,
    quietly,
    verbose,
  } = deps;

  /** The editors suggest the channel-point rewards that were ever redeemed. */
  const noteRewardTitle: Step = message => {
    const { rewardTitle, kind, type, platform } = message;
    const title = typeof rewardTitle === 'string' ? rewardTitle.trim() : '';
    if (!title) {
      if (kind === 'event' && type === 'reward') {
        const fields = Object.keys(message).join(' ');
        console.log('[redeem-discovery] reward event arrived with no rewardTitle', platform, fields);
      }
      return;
    }
    const known: string[] = store.settings.redeemTitlesSeen ?? [];
    // Blanks around a title and its capitals do not count: " Hydrate" and "hydrate" are one
    // reward.
    const isSame = (other: string) => other.trim().toLowerCase() === title.toLowerCase();
    const isKnown = known.some(isSame);
    if (isKnown && verbose) console.log('[redeem-discovery] known title:', title);
    // A full list takes nothing new, and no old title makes room.
    if (isKnown || known.length >= TITLES_MAX) return;
    const redeemTitlesSeen = [...known, title].sort((a, b) => a.localeCompare(b));
    console.log('[redeem-discovery] new title:', title, redeemTitlesSeen.length);
    store.updateSettings({ redeemTitlesSeen });
    broadcastSettings();
  };

  const countAudience: Step = message => audience.count(message);

  /** Before any page sees it: a removed line must not flash on the overlays first. */
  const autoModerate: Step = (message, found) => {
    // Set before any early return, since later steps need it even when there is no moderation.
    found.cloudBot = outbound.cloudBotCovers(message.platform);
    const { moderation } = features;
    if (found.cloudBot || !moderation) return;
    const verdict = moderation.checkAutoMod(message);
    if (!verdict) return;
    quietly('chat.moderation', () => moderation.apply(verdict, message));
    // After a warning this is false, not `END`, so the line is still shown.
    return verdict.action !== 'warn' && END;
  };

  /** Nobody is welcomed whose first line is taken down, and neither the streamer nor a bot is new here. */
  const greetFirstTimer: Step = message => {
    const { bot, postChat } = features;
    const { user, platform, channelId } = message;
    const { enabled, greetings } = store.settings.sendaroBot ?? {};
    if (!message.firstTimeChatter || !user || !bot || !postChat) return;
    if (rankOf(message) >= ROLE_RANK.broadcaster || outbound.isBot(message)) return;
    if (!enabled || !greetings?.enabled || !greetings.firstTime?.enabled) return;
    // The streamer's own choice replaces the defaults as a whole. A platform that is missing from
    // the list in use is not greeted.
    if (!(greetings.platforms ?? GREETED_BY_DEFAULT)[platform]) return;
    quietly('chat.greeting', async () => {
      const text = await bot.render(greetings.firstTime.template || 'Welcome, @{user}! 👋', message);
      // A template that renders to blanks posts nothing.
      if (text.trim()) await postChat(platform || 'twitch', text, { kind: 'greeting', user, channelId });
    });
  };

  const tagEcho: Step = message => outbound.echoes.tag(message);

  const show: Step = message => {
    // Must come before the broadcast: it gives the message the number by which pages tell what
    // they have shown already.
    buffers.remember(message);
    broadcast('chat', { message });
    tell('shown', message);
  };

  /** Shown first, since the model takes seconds; the removal then comes back through the platform. */
  const moderateByModel: Step = (message, { cloudBot }) => {
    const { moderation } = features;
    if (!moderation || cloudBot || !store.settings.sendaroBot?.autoMod?.ai?.enabled) return;
    quietly('bot.aimod', async () => {
      const verdict = await moderation.checkAiMod(message);
      if (!verdict?.flagged) return;
      const { category: aiCategory, reason: aiReason } = verdict;
      // The action is chosen for the message, while the model's category and reason only go along
      // with it.
      moderation.apply(moderation.resolveAiAction(message), message, { aiCategory, aiReason });
    });
  };

  return {
    noteRewardTitle,
    countAudience,
    autoModerate,
    greetFirstTimer,
    tagEcho,
    show,
    moderateByModel,
  };
}
