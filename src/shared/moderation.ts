/** What can be done about one chat message, and what a request for it carries. */
import type { ShownMessage } from './contract/hub.ts';
import { msg } from './msg.ts';
import type { Translate } from './platforms/capabilities.ts';
import { capabilityOf, type PlatformView } from './platforms/platformViews.ts';
import { rolesOf } from './roles.ts';

/**
 * One button as data: `key` tells buttons apart, as two share the action "timeout", and
 * `durationSec` is what sets those two apart in a request.
 */
export interface ModerationButton {
  key: string;
  action: 'delete' | 'timeout' | 'ban';
  label: string;
  /** What the toast says that happened. */
  done: string;
  title: string;
  durationSec?: number;
  /** The message is gone afterwards, and its buttons with it. */
  removesMessage?: true;
  /** Asks for a second click. */
  destructive?: true;
}

/**
 * The texts in these constants are English until `moderationActionsFor` translates them.
 */
const DELETE: ModerationButton = {
  key: 'delete',
  action: 'delete',
  label: msg('Delete message'),
  done: msg('Deleted'),
  title: msg('Delete this message'),
  removesMessage: true,
};
const TIMEOUTS: readonly (ModerationButton & { durationSec: number })[] = [
  {
    key: 'timeout_300',
    action: 'timeout',
    label: msg('Mute 5m'),
    done: msg('Muted 5m'),
    title: msg('Timeout for 5 minutes'),
    durationSec: 300,
  },
  {
    key: 'timeout_3600',
    action: 'timeout',
    label: msg('Mute 1h'),
    done: msg('Muted 1h'),
    title: msg('Timeout for 1 hour'),
    durationSec: 3600,
  },
];
const BAN: ModerationButton = {
  key: 'ban',
  action: 'ban',
  label: msg('Ban user'),
  done: msg('Banned'),
  title: msg('Permanent ban'),
  removesMessage: true,
  destructive: true,
};

/**
 * The first value that isn't empty, as text, or null. A number 0 becomes "0" and counts; an empty
 * string is passed over.
 */
const firstText = (...values: unknown[]) =>
  values.map(value => (value === undefined || value === null ? '' : String(value))).find(Boolean) ?? null;

/** The platform's own ids, whatever its connector calls them. */
const messageIds = (message: ShownMessage) => ({
  messageId: firstText(message.platformMessageId, message.messageId, message.msgId),
  userId: firstText(message.platformUserId, message.userId, message.youtubeChannelId),
});

/** The buttons for a message, or a `note` that says why there are none. */
export function moderationActionsFor(
  message: ShownMessage,
  views: readonly PlatformView[],
  t: Translate,
): { actions: ModerationButton[]; note: string } {
  const { platform, simulated: isTest } = message;
  // Comes before the ids are looked at, because such a line does carry them and would otherwise
  // get buttons. Simulated lines skip it, so that a test shows the usual buttons.
  if (platform === 'youtube' && !isTest && rolesOf(message).moderator) {
    const note = t(
      "YouTube doesn't let apps moderate the channel owner or its moderators. Do it in YouTube Studio instead.",
    );
    return { actions: [], note };
  }

  const [remove, mute, ban] = (['canDelete', 'canTimeout', 'canBan'] as const).map(key =>
    capabilityOf(platform, key, views, t),
  ) as [Capability, Capability, Capability];
  // Only where nothing at all is supported does the platform's reason become the note, taken from
  // deleting, with a general sentence if that is empty.
  if (!remove.supported && !mute.supported && !ban.supported) {
    return { actions: [], note: t(remove.reason) || t('Moderation is not available on this platform.') };
  }

  const { messageId, userId } = messageIds(message);
  // A simulated line has no ids of a platform, yet shows the buttons that a real one would have.
  const hasUser = Boolean(isTest || userId);
  // An event is no chat message, so there is nothing to delete even if it has an id; its viewer
  // can still be muted or banned.
  const canDelete = remove.supported && message.kind !== 'event' && (isTest || messageId);
  // A limit of 300 keeps the five-minute mute and drops the hour. Without a limit each duration is
  // compared with itself and stays.
  const timeouts = TIMEOUTS.filter(({ durationSec }) => durationSec <= (mute.maxSec || durationSec));
  const buttons = [
    ...(canDelete ? [DELETE] : []),
    ...(mute.supported && hasUser ? timeouts : []),
    ...(ban.supported && hasUser ? [BAN] : []),
  ];
  // Copies are translated on each call, so the shared constants stay in English and the buttons
  // follow the current language.
  return {
    actions: buttons.map(button => ({
      ...button,
      label: t(button.label),
      done: t(button.done),
      title: t(button.title),
    })),
    note:
      isTest || buttons.length > 0 ? '' : t('This message did not come with the ids needed to moderate it.'),
  };
}
type Capability = ReturnType<typeof capabilityOf>;

/** The body of a request that carries a button out. */
export const moderationRequest = (
  message: ShownMessage,
  { durationSec }: Pick<ModerationButton, 'durationSec'>,
) => ({
  platform: message.platform,
  user: message.user,
  ...messageIds(message),
  ...(message.channelId && { channelId: message.channelId }),
  ...(durationSec && { durationSec }),
});
