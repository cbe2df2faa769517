/*
 * Defines the deck keys for chat: Twitch's chat modes, the two ways of clearing, the word filter
 * and the block on test alerts. Each look function only reads the state it is handed and returns
 * what to draw; nothing here performs a press. The Twitch keys first check the connection, then a
 * pending second press, and only then show their normal look.
 */
import { msg } from '#shared/msg.ts';
import type { IconName } from '../../keyArt/icons.ts';
import type { DeckState } from '../deckState.ts';
import type { DeckKey, DeckKeys } from '../keySpec.ts';
import { pressAgain, saying, switched, unavailable } from '../readings.ts';

/** One of Twitch's chat modes, and the picture that it has while it is on. */
const chatMode = (
  mode: keyof NonNullable<DeckState['chat']>,
  { iconOn, ...key }: Pick<DeckKey, 'name' | 'icon' | 'tip'> & { iconOn?: IconName },
): DeckKey => ({
  group: 'chat',
  ...key,
  look({ state, settings, t }) {
    const label = t(key.name);
    // This has to come before the confirm check, so that a key without Twitch never asks for a
    // second press.
    if (!state.twitch?.connected) return unavailable(key.icon, label, t('Add Twitch'));
    const again = pressAgain(settings, t, t('Clears for all'));
    if (again) return { icon: key.icon, badge: 'twitch', ...again };
    const value = state.chat?.[mode];
    // A mode without a picture of its own for "on" keeps its usual icon.
    const icon = value && iconOn ? iconOn : key.icon;
    // Slow mode holds seconds where the other modes hold a boolean: 30 reads "On, 30s", and 0 or a
    // missing value counts as off.
    const on = mode === 'slow' ? t('On, {n}s', { n: Number(value) }) : t('On');
    return { icon, badge: 'twitch', label, ...switched(Boolean(value), t, on) };
  },
});

/**
 * The property names are the key ids: the catalog derives KeyId from them and the layouts refer to
 * them. Their order here carries over into the list of keys.
 */
export const CHAT_KEYS = {
  clearoverlay: {
    group: 'chat',
    name: msg('Clear overlay chat'),
    icon: 'Eraser',
    tip: msg('Wipes the chat your viewers see on stream. The chat on the platform itself stays.'),
    look: ({ t }) => ({ icon: 'Eraser', label: t('Clear overlay') }),
  },
  slow: chatMode('slow', {
    name: msg('Slow mode'),
    icon: 'Timer',
    tip: msg('Viewers can send one message every few seconds.'),
  }),
  emoteonly: chatMode('emoteOnly', {
    name: msg('Emote-only'),
    icon: 'Smile',
    tip: msg('Chat can only send emotes.'),
  }),
  subonly: chatMode('subOnly', {
    name: msg('Sub-only'),
    icon: 'Star',
    tip: msg('Only subscribers can chat.'),
  }),
  followersonly: chatMode('followersOnly', {
    name: msg('Followers'),
    icon: 'Heart',
    tip: msg('Only followers can chat.'),
  }),
  shield: chatMode('shield', {
    name: msg('Shield'),
    icon: 'Shield',
    iconOn: 'ShieldCheck',
    tip: msg('Locks your Twitch chat down with its chat modes, for a raid of bots or trolls.'),
  }),
  censor: {
    group: 'chat',
    name: msg('Hide bad words'),
    icon: 'EyeOff',
    tip: msg('Hides swear words and slurs in the chat your viewers see on stream.'),
    // "On" means that the filter works, so true reads "Hidden".
    look: ({ state, t }) => ({
      icon: 'EyeOff',
      label: t('Bad words'),
      ...switched(state.censor, t, t('Hidden'), t('Showing')),
    }),
  },
  cleartwitch: {
    group: 'chat',
    name: msg('Clear Twitch chat'),
    icon: 'MessageSquareOff',
    tip: msg('Clears chat on Twitch for everyone. Press twice.'),
    look({ state, settings, t }) {
      const key = { icon: 'MessageSquareOff', badge: 'twitch', label: t('Clear chat') } as const;
      if (!state.twitch?.connected) return { ...key, ...saying('dim', t('Add Twitch')) };
      const again = pressAgain(settings, t, t('Clears for all'));
      // The spread comes last so that a pending confirm can replace the label; otherwise the
      // status warns that the clearing reaches everyone.
      return { ...key, ...(again ?? saying('idle', t('For everyone'))) };
    },
  },
  testalerts: {
    group: 'stream',
    name: msg('Block test alerts'),
    icon: 'BellOff',
    tip: msg(
      'Stops test alerts from showing on stream, so a test button pressed by mistake never reaches viewers.',
    ),
    // The switch is the block and not the alerts: true reads "Blocked", although the label only
    // says "Test alerts".
    look: ({ state, t }) => ({
      icon: 'BellOff',
      label: t('Test alerts'),
      ...switched(state.testAlertsBlocked, t, t('Blocked'), t('Allowed')),
    }),
  },
} satisfies DeckKeys;
