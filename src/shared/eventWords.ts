import { type Given, moneyWords, valueWords, type Words } from './amountWords.ts';
import { streamEvent, type Told } from './events.ts';
import { msg } from './msg.ts';
import { hasMembers, saysTipsInChat } from './platforms/list.ts';
import { toText } from './settings/rules.ts';
import { type Shown, type ShownKind, shownKind } from './shownKind.ts';

/** The list of events alone tells who came back. */
type Kind = ShownKind | 'resub';

/** What somebody did, to be read after the name, and the same with an amount. Null for what nobody did. */
const SENTENCES: Record<Kind, readonly [plain: string, withAmount?: string] | null> = {
  follow: [msg('followed')],
  sub: [msg('subscribed'), msg('subscribed ({value})')],
  resub: [msg('resubscribed')],
  gift_sub: [msg('gifted subs')],
  gift: [msg('sent a gift')],
  tip: [msg('tipped'), msg('tipped {value}')],
  kofi_tip: [msg('sent a Ko-fi')],
  cheer: [msg('cheered'), msg('cheered {value}')],
  superchat: [msg('sent a Super Chat'), msg('sent a Super Chat {value}')],
  raid: [msg('raided'), msg('raided with {value}')],
  member: [msg('became a member')],
  member_milestone: [msg('is still a member')],
  gift_received: [msg('became a member')],
  reward: [msg('redeemed a reward')],
  share: [msg('shared the stream')],
  join: [msg('joined the stream')],
  like: [msg('liked')],
  clip: null,
  live: null,
  stream_online: null,
  stream_offline: null,
  ad_break: null,
  mod_delete: null,
  other: null,
};

/** Some platforms call their subscribers members. */
type There = Given & { platform?: string };

/** Counts that are a part of the sentence; nothing without any. */
function countedWords(kind: Kind, event: There, { t, tp }: Words) {
  const count = Number(event.quantity) || 0;
  const gift = toText(event.giftName);
  if (kind === 'gift' && gift)
    return count > 1 ? t('sent {count}x {gift}', { count, gift }) : t('sent {gift}', { gift });
  if (kind === 'gift_sub' && hasMembers(event.platform))
    return count > 0
      ? tp(count, 'gifted a membership', 'gifted {count} memberships')
      : t('gifted memberships');
  if (kind === 'gift_sub' && count > 0) return tp(count, 'gifted a sub', 'gifted {count} subs');
  const told = streamEvent(event as Told);
  if (kind === 'raid' && told.eventClass === 'raid' && told.viewers > 0)
    return tp(told.viewers, 'raided with {count} viewer', 'raided with {count} viewers');
  if (kind === 'member_milestone' && told.eventClass === 'resub' && told.months > 0)
    return tp(told.months, 'has been a member for {count} month', 'has been a member for {count} months');
  return '';
}

/** What somebody did, without what they paid; empty for what nobody did. */
export function eventVerb(kind: Kind, event: There, words: Words): string {
  return countedWords(kind, event, words) || words.t(SENTENCES[kind]?.[0] ?? '');
}

/** A tip is a tip, whoever carried it. */
const kindOf = (event: Shown): Kind => {
  const kind = shownKind(event);
  return kind === 'kofi_tip' ? 'tip' : kind;
};

/** What somebody did, and how much. */
export function eventSentence(event: Given & Shown, words: Words): string {
  const kind = kindOf(event);
  const withAmount = SENTENCES[kind]?.[1];
  const value = withAmount && !countedWords(kind, event, words) && valueWords(event, words);
  return value ? words.t(withAmount, { value }) : eventVerb(kind, event, words);
}

interface Listed extends Given {
  platform?: string;
  /** What the platform called the gift, or how many viewers a raid brought. */
  detail?: unknown;
}

/** The same in two, for a line that reads: viewer, `verb`, `amount`. */
export function eventWords(event: Listed | null | undefined, words: Words): { verb: string; amount: string } {
  const { eventClass, platform = '', detail, giftName, value, quantity } = event ?? {};
  const kind = kindOf({ eventClass, platform });
  const told = {
    ...event,
    quantity: Math.max(1, Number(quantity) || 1),
    giftName: detail || giftName,
    value: detail ?? value,
  };
  const amount = moneyWords(event?.money, words);
  // The amount says "bits" once more.
  if (kind === 'cheer' && amount) return { verb: words.t('cheered [before-amount]'), amount };
  const isBack = eventClass === 'resub' && kind === 'sub';
  const verb = eventVerb(isBack ? 'resub' : kind, told, words);
  return { verb: verb || eventClass || words.t('event'), amount };
}

interface Written {
  platform?: string;
  eventClass?: string;
  text?: unknown;
}
const isLineToo = ({ platform, eventClass = '' }: Written) =>
  ['cheer', 'reward'].includes(eventClass) || (eventClass === 'tip' && saysTipsInChat(platform));

/** What a viewer wrote with an event and nowhere else: a cheer and what a reward asks for are lines of chat, too. */
export const writtenWith = (event: Written) => (isLineToo(event) ? '' : toText(event.text).trim());
