/*
 * Gathers the live state that the bot's page heads are judged by, and builds the verdicts and
 * remedies they have in common. Only useGround touches hooks; the other functions work on what
 * they are given, so a standing can be computed in a test from a plain object.
 */
import type { PlatformId } from '#shared/platforms/ids.ts';
import type { PlatformView } from '#shared/platforms/platformViews.ts';
import { type Lack, type Standing, standsOff, standsOn } from '../../../components/page/index.ts';
import { t } from '../../../i18n/index.ts';
import { useConnected } from '../../../live/useConnected.ts';
import { openTab } from '../../../services/pageEvents.ts';
import { usePlatforms } from '../../../services/platforms.ts';
import { type Chats, useChats } from '../general/useChats.ts';
import { type BotEdits, type BotSettings, useBot } from '../useBot.ts';

/** What all of the bot's features stand on. */
export interface Ground {
  bot: BotSettings;
  /**
   * Narrowed to two fields, so that a test needn't build everything useChats returns.
   */
  chats: Pick<Chats, 'answering' | 'isChecking'>;
  platforms: readonly PlatformView[];
  /** Whose chat comes in. */
  connected: readonly PlatformId[];
  patch: BotEdits['patch'];
}

export function useGround(): Ground {
  const { bot, patch } = useBot();
  // Runs several hooks, so call it unconditionally while a component renders.
  return { bot, patch, chats: useChats(), platforms: usePlatforms(), connected: useConnected() };
}

export const switchedOn = (all: readonly { enabled: boolean }[]) =>
  all.filter(({ enabled }) => enabled).length;

/**
 * Needs nothing but patch; the bot is switched on only when go is called.
 */
export const botIsOff = ({ patch }: Pick<Ground, 'patch'>, says: string): Lack => ({
  says,
  way: { label: t('Turn on bot'), go: () => patch({ enabled: true }) },
});

/** With the bot off. That is no fault: the streamer chose it. */
export const paused = (ground: Pick<Ground, 'patch'>, says: string): Standing => ({
  ...standsOff(says),
  lacks: [botIsOff(ground, t('The bot is off, so nothing on this page runs. Your settings are kept.'))],
});

export const chooseChat = (says: string): Lack => ({
  says,
  way: { label: t('Choose a chat'), go: () => openTab('sendaroBotGeneral') },
});

/** Of what talks in chat: whether it can, anywhere. */
export function inChat(
  { answering, isChecking }: Ground['chats'],
  says: string,
  whileMute: string,
): Standing {
  // One answering chat is enough, even while others are still being checked.
  if (answering.length > 0) return standsOn(says);
  if (isChecking) return standsOff(t('Checking which chats can get replies'));
  // Reached only when the check is over and no chat answers, so the remedy is to choose one.
  return standsOn(whileMute, [chooseChat(t("The bot can't answer in any chat yet."))]);
}
