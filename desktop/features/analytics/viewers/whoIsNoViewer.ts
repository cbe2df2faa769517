import type { MetricsEventRow, ViewerStats } from '#shared/contract/viewerMetrics.ts';
import { toText } from '#shared/settings/rules.ts';
import { KICK_BOT_LOGINS, KNOWN_BOT_LOGINS } from '../../../platforms/botRules/index.ts';

const KNOWN_CHAT_BOTS = [
  ...KNOWN_BOT_LOGINS,
  ...[...KICK_BOT_LOGINS].map(name => `kick:${name}`),
  'botrixoficial',
  'pokemoncommunitygame',
  'sendaro bot',
  'sendarobot',
];
/** What connectors write for people without a name. */
const NOBODY = new Set(['', 'anon', 'anonymous']);
/** Viewers that tests of old versions made up. Today's are never kept, and what is kept says that it is real. */
const SIMULATOR_NAME_PATTERN = /^test/i;
const SIMULATOR_ID = '0';

/** Plain, so that it reaches other threads. */
export interface PeopleNames {
  /**
   * All names of the streamer and of the bot. What others may be called elsewhere stands behind its platform:
   * "youtube:Anna".
   */
  own: readonly string[];
  /** Sample viewers of the app's own tests. */
  samples: readonly string[];
}

const lower = (name: unknown) => toText(name).trim().toLowerCase();

/** Many people share such a name: what they do counts for the platform and the stream, never for a viewer. */
export const isNobody = (name: string, id = '') => !id && NOBODY.has(lower(name));

/** Tells viewers from those who only look like some. */
export function knowPeople({ own, samples }: PeopleNames) {
  const tests = new Set(samples.map(lower));
  const mine = new Set([...KNOWN_CHAT_BOTS, ...own.map(name => lower(name).replace(/(^|:)@/, '$1'))]);

  /** Real people have such names too: without more, the name speaks only against who has no id. */
  const isTest = (id: unknown, names: readonly string[]) =>
    toText(id)
      ? toText(id) === SIMULATOR_ID
      : names.some(name => SIMULATOR_NAME_PATTERN.test(name) || tests.has(lower(name)));
  const isMine = (platform: string, called: unknown) => {
    const name = lower(called).replace(/^@/, '');
    return name !== '' && (mine.has(name) || mine.has(`${platform}:${name}`));
  };

  const isOwnOrBotUser = ({ platform, user, userId, nameAliases }: ViewerStats) =>
    [user, userId, ...nameAliases].some(name => isMine(platform, name));

  return {
    isSimulatorRow: ({ simulated, real, u, id }: MetricsEventRow) =>
      Boolean(simulated) || (!real && isTest(id, [toText(u)])),
    /** Older versions took them for tests, and counted nothing of theirs. */
    isNamedLikeTest: ({ u, id }: MetricsEventRow) => toText(id) !== '' && isTest('', [toText(u)]),
    isOwnOrBotRow: ({ p, u, id }: MetricsEventRow) => isMine(p, u) || isMine(p, id),
    /** In the totals of old versions. */
    isSimulatorUser: ({ user, userId, nameAliases }: ViewerStats) => isTest(userId, [user, ...nameAliases]),
    /** Belongs into lists of viewers. */
    isViewer: (viewer: ViewerStats) => !isOwnOrBotUser(viewer),
  };
}
export type People = ReturnType<typeof knowPeople>;
