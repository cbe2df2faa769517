/*
 * Answers the bot's pages: quotes, points, timers, the cloud bot and the import of commands. Each
 * handler first turns what came in the query, the path or the body into plain text, numbers or
 * viewer keys, and where nothing usable is left it refuses with 400 before any data is touched.
 * The rest goes to `bot.data`, `bot.timers`, `cloudBot` or `importCommands`, which hold the state;
 * nothing is kept here between calls.
 */
import { getPlatform } from '#shared/platforms/list.ts';
import { clamp, own, toNumber, toText } from '#shared/settings/rules.ts';
import type { Bot, CloudBot, ImportCommands } from '../../features/bot/index.ts';
import { loginKey } from '../../platforms/botRules/index.ts';
import { platformOf } from '../../platforms/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps {
  ground: Pick<Ground, 'store' | 'cloud' | 't'>;
  bot: Bot;
  cloudBot: CloudBot;
  importCommands: ImportCommands;
}

/** The account was asked a moment ago. */
const FRESH_MS = 20_000;

const NAMESAKES_MAX = 5;
const FOUND_MAX = 8;
/**
 * Rounds down first, then `||` turns an unreadable count into 20, and a zero as well. So 7.9 gives
 * 7, 0.5 gives 20, -3 gives 1 and 500 gives 100.
 */
const topOf = (count: unknown) => clamp(Math.floor(toNumber(count)) || 20, 1, 100);
const isViewer = (viewer: string) => getPlatform(platformOf(viewer)) !== null;

/** What the bot's pages ask for, apart from moderation and the giveaway. */
export function mountBotRoutes(route: Route, { ground, bot, cloudBot, importCommands }: Deps) {
  const { store, cloud, t } = ground;
  const { data } = bot;

  route('GET /api/bot/quotes', () => ({ quotes: data.listQuotes() }));
  route('POST /api/bot/quotes', async ({ body }) => {
    const text = toText(body.text).trim();
    if (!text) return reply(400, { error: 'text required' });
    const source = { addedBy: toText(body.addedBy) || 'panel', game: toText(body.game) };
    return { ok: true, quote: await data.addQuoteShared(text, source) };
  });
  route('DELETE /api/bot/quotes/:id', async ({ params }) => ({
    ok: await data.removeQuoteShared(params.id),
  }));

  route('GET /api/bot/points/top', ({ query }) => ({
    top: data.topPoints(topOf(query.n)).map(({ login, amount }) => ({ login, amount })),
  }));
  // Search hits are turned into persons before they enter the set, so several accounts of one
  // person make one row. Three hits of which two belong together give two rows, so there may be
  // fewer than `count`.
  function balancesOf(name: string, count: number) {
    const people = new Set(data.search(name, count).map(({ viewer }) => data.personOf(viewer)));
    return [...people].map(viewer => ({
      viewer,
      login: data.nameOf(viewer),
      amount: data.getPoints(viewer),
    }));
  }
  route('GET /api/bot/points/people', ({ query }) => {
    const [name, count] = [loginKey(query.name), topOf(query.n)];
    // With no name to look for, the page gets the top list instead, cut to the same count.
    const top = name ? balancesOf(name, count) : data.topPoints(count);
    return {
      top: top.map(row => ({ ...row, viewers: data.viewersOf(row.viewer) })),
      namesakes: data.namesakes(NAMESAKES_MAX),
    };
  });
  // Unlike the list of people, the hits stay one per account here. An empty name finds nothing
  // rather than everybody.
  route('GET /api/bot/points/search', ({ query }) => {
    const name = loginKey(query.name);
    return { found: name ? data.search(name, FOUND_MAX) : [] };
  });
  route('POST /api/bot/points/same', ({ body }) => {
    const [viewer, other] = [toText(body.viewer), toText(body.other)];
    // Both must belong to a platform from the shared list, and a viewer can't be paired with
    // itself.
    if (!isViewer(viewer) || !isViewer(other) || viewer === other) {
      return reply(400, { error: 'two viewers required' });
    }
    // Only a real `true` joins the two; a missing value or the text "true" counts as false.
    data.setSame(viewer, other, body.isSame === true);
    return { ok: true };
  });
  route('POST /api/bot/points/adjust', ({ body }) => {
    const viewer = data.meant(toText(body.login));
    if (!viewer) return reply(400, { error: 'login required' });
    // A missing, null or empty field becomes NaN, which tells "not given" from a real 0: `set: 0`
    // is a valid request to empty a balance.
    const [set, delta] = [body.set ?? '', body.delta ?? ''].map(value =>
      value === '' ? Number.NaN : toNumber(value),
    );
    if (!Number.isFinite(set) && !Number.isFinite(delta)) {
      return reply(400, { error: 'delta or set required' });
    }
    // `set` wins when both are given: with set 50 and delta 10 the balance is set to 50 and the
    // delta is ignored.
    const balance = Number.isFinite(set) ? data.setPoints(viewer, set) : data.addPoints(viewer, delta);
    return { ok: true, balance, viewer: { viewer, login: data.nameOf(viewer) } };
  });

  route('POST /api/bot/timers/fire', ({ body }) => {
    const id = toText(body.id).trim();
    if (!id) return reply(400, { error: 'id required' });
    // A bot that is off is an ordinary answer with `ok: false` and a sentence to show, not a
    // refused request like the missing id.
    if (store.settings.sendaroBot.enabled) return bot.timers.fireNow(id);
    return { ok: false, error: t("The bot is off. Turn it on at the top of the bot's General page.") };
  });

  route('GET /api/bot/cloud', async () => {
    const { token, email = '' } = store.relay.cloud ?? {};
    if (!token) return { signedIn: false, covers: [], running: false };
    // A page may ask often, but the cloud is asked again only when its last check is more than 20
    // seconds old. The status is read anew below, after the refresh.
    if (Date.now() - cloudBot.status().checkedAt > FRESH_MS) await cloudBot.refresh();
    return { signedIn: true, email, ...cloudBot.status() };
  });
  route('POST /api/bot/cloud/import', async () => {
    if (!cloud.status().signedIn) {
      return reply(400, { error: t('Sign in to Sendaro first (Platforms, in the top bar).') });
    }
    const { status, body } = await cloudBot.copySettings();
    // Has to come before the general check, which would otherwise answer a 404 with the bare
    // status number.
    if (status === 404) {
      return reply(502, { error: t("This Sendaro Cloud doesn't have the cloud bot yet.") });
    }
    // Success takes both a 2xx status and `ok: true` in the body. Otherwise the cloud's own error
    // is passed on, or the status if it sent none.
    if (status < 200 || status > 299 || own(body, 'ok') !== true) {
      return reply(502, {
        error: toText(own(body, 'error')) || t('Sendaro Cloud answered {status}.', { status }),
      });
    }
    return { ok: true, imported: own(body, 'imported') };
  });

  route('POST /api/import/commands', async ({ body }) => {
    try {
      // `total` decides which answer is given: a file that holds no commands is still `ok`, with a
      // message in place of the counts. What can't be imported at all throws, and its message goes
      // out with a 400.
      const { total, ...counts } = await importCommands(body);
      if (total > 0) return { ok: true, total, ...counts };
      return { ok: true, imported: 0, skipped: 0, message: t('No importable commands found.') };
    } catch (error) {
      return reply(400, { error: (error as Error).message });
    }
  });
}
