import { chat, part, viewer } from '../services/tiktok.ts';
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
  const who = (number: number) => `Viewer${(number * 7) % 500}`;

  const WRITE: ((user: string, text: string) => void)[] = [
    (user, text) => void twitch.chat({ user, text }),
    (user, text) => void kick.chat.say({ user, text }),
    (user, text) => void youtube.say(user, text),
    (user, text) => tiktok.send(chat(user, text)),
    (user, text) => rumble.say(user, text),
  ];

  const { me, userOf } = twitch.state;
  function onTwitch(type: string, user: string, fields: object) {
    const { id: user_id, login: user_login, display_name: user_name } = userOf(user);
    const event = { broadcaster_user_id: me.id, user_id, user_login, user_name, ...fields };
    twitch.events.notify(type, event);
  }
  const GIVE: ((user: string, amount: number) => void)[] = [
    (user, amount) => {
      given.donations += amount / 100;
      streamlabs.tip(user, amount / 100);
    },
    (user, amount) => {
      given.donations += amount / 100;
      streamelements.tip(user, amount / 100);
    },
    (user, bits) => {
      given.bits += bits;
      onTwitch('channel.cheer', user, { bits });
    },
    (user, total) => {
      given.subs += total;
      onTwitch('channel.subscription.gift', user, { total, tier: '1000' });
    },
    user => {
      given.follows++;
      onTwitch('channel.follow', user, {});
    },
    (user, repeatCount) => {
      given.tiktok_coins += repeatCount * 5;
      const giftDetails = part('Gift', { giftType: 1, giftName: 'Rose', diamondCount: 5 });
      const fields = { giftId: 5, repeatCount, repeatEnd: 1, user: viewer(user), giftDetails };
      tiktok.send({ type: 'WebcastGiftMessage', fields });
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
      for (let time = 0; time < times; time++)
        GIVE[++gifts % GIVE.length]!(`Giver${gifts}`, (gifts * 13) % 97 || 1);
    },
  };
}
export type Viewers = ReturnType<typeof createViewers>;
