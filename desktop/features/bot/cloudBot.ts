import type { Translate } from '#shared/platforms/capabilities.ts';
import { clamp, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { CloudAccount } from '../../connectors/cloudLink/index.ts';
import type { Store } from '../../store/index.ts';

const ASK_EVERY_MS = 30_000;
const PLATFORMS = ['twitch', 'kick', 'youtube'];

interface Deps {
  store: Pick<Store, 'settings' | 'relay'>;
  cloud: CloudAccount;
  t: Translate;
}

interface Coverage {
  covers: string[];
  running: boolean;
  /** When the account was asked last; 0 for never. */
  checkedAt: number;
  /** Of the last good answer, which counts for a while. */
  answeredAt: number;
  ttlMs: number;
  error: string;
}
const NOTHING: Coverage = { covers: [], running: false, checkedAt: 0, answeredAt: 0, ttlMs: 0, error: '' };

/** The bot that runs in the streamer's Sendaro account: where it answers, the app's own one stands down. */
export function createCloudBot({ store, cloud, t }: Deps) {
  let last = NOTHING;
  let asking: Promise<void> | null = null;
  let timer: NodeJS.Timeout | undefined;
  const counts = () => Date.now() - last.answeredAt < last.ttlMs;

  async function ask() {
    const asked = store.relay.cloud?.token;
    const { status, body } = await cloud.forward({ method: 'GET', path: '/api/bot/coverage' });
    const checkedAt = Date.now();
    // The answer is about another sign-in.
    if (store.relay.cloud?.token !== asked && status !== 401) return;
    if (status === 502) {
      // It may well still be answering in chat.
      last = { ...last, checkedAt, error: toText(own(body, 'error')) };
    } else if (status < 200 || status > 299 || own(body, 'ok') !== true) {
      // Older services have no bot.
      const isQuiet = status === 404 || status === 401;
      last = {
        ...NOTHING,
        checkedAt,
        error: isQuiet ? '' : t('Sendaro Cloud answered {status}.', { status }),
      };
    } else {
      last = {
        covers: PLATFORMS.filter(platform => own(own(body, 'covers'), platform) === true),
        running: Boolean(own(body, 'running')),
        checkedAt,
        answeredAt: checkedAt,
        ttlMs: clamp(toNumber(own(body, 'ttlSec')) || 120, 30, 600) * 1000,
        error: '',
      };
    }
  }

  /** One question at a time, whoever asks. */
  function refresh() {
    asking ??= ask().finally(() => {
      asking = null;
    });
    return asking;
  }

  function look() {
    if (store.settings.sendaroBot.enabled && cloud.status().signedIn) void refresh();
  }

  return {
    refresh,
    covers: (platform: string) => counts() && last.covers.includes(platform),
    status: () => ({
      covers: counts() ? last.covers : [],
      running: counts() && last.running,
      checkedAt: last.checkedAt,
      error: last.error,
    }),
    /** Hands it the bot's settings, but for what belongs to this PC: its accounts, platforms and the model's key. */
    copySettings() {
      const {
        commandsListMode,
        strictFollowerCheck,
        timerSpacingSec,
        commands,
        customCommands,
        timers,
        points,
      } = store.settings.sendaroBot;
      const { ai: _, ...autoMod } = store.settings.sendaroBot.autoMod;
      const sendaroBot = {
        commandsListMode,
        strictFollowerCheck,
        timerSpacingSec,
        commands,
        customCommands,
        timers,
        points,
        autoMod,
      };
      return cloud.forward({ method: 'POST', path: '/api/bot/import', body: { sendaroBot } });
    },
    start() {
      look();
      timer = setInterval(look, ASK_EVERY_MS).unref();
    },
    stop: () => clearInterval(timer),
  };
}
export type CloudBot = ReturnType<typeof createCloudBot>;
