/*
 * Decides whether a shown message fits a kind of webhook trigger, and describes each kind with the
 * parameters it takes. A message is first checked for its kind, then for its event class, and last
 * against the saved parameters. The functions built by `event` do this for events, `says` does it
 * for chat lines, and no state is kept between calls. None of these tests compares platforms:
 * `platform` only stands beside the test, for the caller to check.
 */
import type { TriggerParam } from '#shared/actions/triggerTypes.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { WebhookTriggerType } from '#shared/contract/webhookTriggers.ts';
import { type EventClass, type StreamEvent, streamEvent } from '#shared/events.ts';
import { msg } from '#shared/msg.ts';
import type { MoneyAmount, PlatformEvent } from '#shared/records.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';

type Test = (message: ShownMessage, params: object) => boolean;
interface Type extends WebhookTriggerType {
  matches: Test;
}

const lower = (value: unknown) => toText(value).toLowerCase();
/**
 * A missing or unreadable parameter counts as 0, never as NaN, with which every comparison would
 * be false. A gift trigger without its saved minimum therefore accepts any gift; the `default` of
 * the parameter isn't filled in here.
 */
const number = (value: unknown) => toNumber(value ?? 0) || 0;

/**
 * The list of classes also sets the type that `test` receives, so a test for `like` can read
 * `quantity` without a cast. Without a test the class alone decides.
 */
const event =
  <Class extends EventClass>(
    classes: readonly Class[],
    test: (
      event: Extract<StreamEvent, { eventClass: Class }>,
      params: object,
      message: PlatformEvent,
    ) => boolean = () => true,
  ): Test =>
  (message, params) => {
    if (message.kind !== 'event') return false;
    const told = streamEvent(message);
    // The class must be compared before `test` runs, because the cast is true only after that.
    // `some` is used since `includes` on the narrower list wouldn't accept the wider class type.
    return (
      classes.some(one => one === told.eventClass) &&
      test(told as Extract<StreamEvent, { eventClass: Class }>, params, message)
    );
  };
/** Bits or coins. */
const costs =
  (param: string) =>
  ({ money }: { money: MoneyAmount | null }, params: object) =>
    (money?.value ?? 0) >= number(own(params, param));
/**
 * An empty filter is found in every text, so lines without text are ruled out separately. The
 * filter matches parts of words too: "hi" is found in "This".
 */
const says: Test = ({ kind, text }, params) =>
  kind !== 'event' && lower(text) !== '' && lower(text).includes(lower(own(params, 'contains')));
const SUBS = ['sub', 'resub', 'sub_gift_received'] as const;

/**
 * The platform is whatever stands before the first underscore: `tiktok_gift_min` gives `tiktok`,
 * `any_chat` gives `any`. Changing that part of an id changes where the trigger applies.
 */
const type = (id: string, label: string, matches: Test, ...params: TriggerParam[]): Type => ({
  id,
  label,
  platform: id.split('_', 1)[0]!,
  params,
  matches,
});
const amount = (key: string, label: string, usual: number): TriggerParam => ({
  key,
  label,
  type: 'number',
  default: usual,
});
const words = (key: string, label: string, usual = ''): TriggerParam => ({
  key,
  label,
  type: 'string',
  default: usual,
});
/**
 * Its key must stay the one that `says` reads.
 */
const contains = words('contains', msg('Contains text (optional)'));

/** Each is named for the platform that it belongs to. */
export const TYPES: readonly Type[] = [
  type(
    'tiktok_gift_min',
    msg('TikTok: Gift ≥ N coins'),
    event(['virtual_gift'], costs('minCoins')),
    amount('minCoins', msg('Min coins (value × count)'), 50),
  ),
  type(
    'tiktok_gift_exact',
    msg('TikTok: Specific gift'),
    event(['virtual_gift'], (_, params, { giftName }) => lower(giftName) === lower(own(params, 'giftName'))),
    words('giftName', msg('Gift name (exact, case-insensitive)'), 'Rose'),
  ),
  type('tiktok_any_gift', msg('TikTok: Any gift'), event(['virtual_gift'])),
  type('tiktok_chat', msg('TikTok: Chat message'), says, contains),
  type('tiktok_follow', msg('TikTok: Follow'), event(['follow'])),
  type('tiktok_share', msg('TikTok: Share'), event(['share'])),
  type('tiktok_join', msg('TikTok: Join'), event(['join'])),
  type(
    'tiktok_like',
    msg('TikTok: Like burst ≥ N'),
    event(['like'], ({ quantity }, params) => quantity >= number(own(params, 'minLikes'))),
    amount('minLikes', msg('Min likes in burst'), 10),
  ),
  type('twitch_chat', msg('Twitch: Chat message'), says, contains),
  type('twitch_sub', msg('Twitch: Sub / resub'), event(SUBS)),
  type(
    'twitch_gift',
    msg('Twitch: Gifted subs ≥ N'),
    event(['gift_sub'], ({ quantity }, params) => quantity >= number(own(params, 'minCount') ?? 1)),
    amount('minCount', msg('Min gifted count'), 1),
  ),
  type(
    'twitch_cheer',
    msg('Twitch: Cheer ≥ N bits'),
    event(['cheer'], costs('minBits')),
    amount('minBits', msg('Min bits'), 100),
  ),
  type('twitch_raid', msg('Twitch: Raid'), event(['raid'])),
  type('twitch_follow', msg('Twitch: Follow'), event(['follow'])),
  type('kick_sub', msg('Kick: Subscription / gift'), event([...SUBS, 'gift_sub'])),
  type('any_chat', msg('Any: Chat message'), says, contains),
];
