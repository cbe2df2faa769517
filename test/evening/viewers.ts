/*
 * Makes up the chat and the support for the streamer's services and keeps count of both, as the
 * measure for what the app shows. `write` and `give` go round the services in turn, from running
 * numbers instead of chance, so each run sends the same. Support is added to `given` before it is
 * sent.
 */
import { moneyOf } from '../../desktop/lib/currency.ts';
import { chat, gift } from '../services/tiktok.ts';
import type { Streamer } from './streamer.ts';

/** Everybody who watches, and what they have done so far. */
export function createViewers({
  twitch,
  kick,
  youtube,
  tiktok,
  rumble,
  streamlabs,
  streamelements,
}: Streamer) {
  /** Each line is a number of its own. */
  const said: string[] = [];
  const given = { donations: 0, bits: 0, subs: 0, follows: 0, tiktok_coins: 0 };
  let gifts = 0;
  // 7 and 500 share no factor, so 500 lines in a row have 500 different names. A name returns
  // after 500 lines, and 500 is a multiple of the five services, so it returns on the same one.
  const who = (number: number) => `Viewer${(number * 7) % 500}`;

  const WRITE: ((user: string, text: string) => void)[] = [
    (user, text) => void twitch.chat({ user, text }),
    (user, text) => void kick.chat.say({ user, text }),
    (user, text) => void youtube.say(user, text),
    (user, text) => tiktok.send(chat(user, text)),
    (user, text) => rumble.say(user, text),
  ];

  const GIVE: ((user: string, amount: number) => void)[] = [
    (user, amount) => {
      // The amount is in cents: 26 is a tip of 0.26.
      given.donations += amount / 100;
      streamlabs.tip(user, amount / 100);
    },
    (user, amount) => {
      // Given in euros, counted in dollars.
      given.donations += moneyOf(amount / 100, 'currency', 'EUR')!.usd;
      streamelements.tip(user, amount / 100, { currency: 'EUR' });
    },
    (user, bits) => {
      given.bits += bits;
      twitch.act('channel.cheer', user, { bits, message: `Cheer${bits} for you` });
    },
    (user, total) => {
      given.subs += total;
      twitch.act('channel.subscription.gift', user, { total, tier: '1000' });
    },
    user => {
      given.follows++;
      twitch.act('channel.follow', user);
    },
    (user, repeatCount) => {
      given.tiktok_coins += repeatCount * 5;
      tiktok.send(gift(user, 'Rose', repeatCount, 5));
    },
  ];

  return {
    said,
    /** The sums that the streamer's goals must show. */
    given: () => ({ ...given, donations: Math.round(given.donations * 100) / 100 }),
    write(lines: number) {
      for (let line = 0; line < lines; line++) {
        const text = `line ${said.length}`;
        said.push(text);
        WRITE[said.length % WRITE.length]!(who(said.length), text);
      }
    },
    give(times: number) {
      // The first gift is number 1 and goes to the second entry, with an amount of 13. Amounts
      // stay between 1 and 96; number 97 would come to 0 and gives 1 instead.
      for (let time = 0; time < times; time++)
        GIVE[++gifts % GIVE.length]!(`Giver${gifts}`, (gifts * 13) % 97 || 1);
    },
  };
}
export type Viewers = ReturnType<typeof createViewers>;
