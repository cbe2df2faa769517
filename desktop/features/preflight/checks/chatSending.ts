/*
 * Works out for each streaming chat whether the bot's messages would get through, and adds the
 * findings to the preflight results. whyUnsaid turns settings, facts and the hub's refusal into
 * one sentence, with an empty one meaning no obstacle. checkSending asks it once per wanted chat,
 * keeps the answers in a map and reads that map twice: first for the chats that are silent, then
 * for those that pass. Recent failures and enabled timers follow, whatever the chats gave; with
 * the bot switched off, a single info replaces all of it.
 */
import { verbatim } from '#shared/msg.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { platformLabel } from '#shared/platforms/list.ts';
import { own } from '#shared/settings/rules.ts';
import { everywhere } from '#shared/settings/sendaroBot/commands.ts';
import { inARow } from '#shared/written.ts';
import type { Hub } from '../../../hub/index.ts';
import type { Store } from '../../../store/index.ts';
import type { Add } from '../check.ts';
import { openPage } from '../check.ts';
import type { Facts } from '../facts/index.ts';
import { CHATS, type Chat, isSetUp, TWITCH_LOGIN } from './connections.ts';

export interface SendingDeps {
  store: Pick<Store, 'connections'>;
  hub: Pick<Hub, 'platforms' | 'whyNoPost'> & { outbound: { health: { isDegraded(): boolean } } };
  t: Translate;
  tp: TranslateCount;
}

/** Why the bot can't post in this chat; empty when it can. */
export function whyUnsaid(deps: SendingDeps, { settings, twitch }: Facts, chat: Chat): string {
  const { hub, t } = deps;
  const { enabled, platforms } = settings.sendaroBot;
  const platform = platformLabel(chat);
  // The reasons run from the broadest switch down to the single chat, and the first that applies
  // wins. The hub is asked last, once the bot is on and the chat is set up.
  if (!enabled) return t('Sendaro Bot is off');
  if (!own(platforms, chat)) return t('Sendaro Bot is off for {platform}', { platform });
  if (!isSetUp(deps, chat)) return t("{platform} isn't set up", { platform });
  if (chat === 'twitch' && twitch.isRefused) {
    return t('Your Twitch login expired. Reconnect it in Platforms.');
  }
  const refused = hub.whyNoPost(chat);
  // isSetUp accepts Kick on a channel name alone, so a missing sign-in gets this far and needs its
  // own explanation.
  if (chat === 'kick' && refused?.notSignedIn) {
    return t(
      'Kick chat is read with just your channel name. For Sendaro Bot to post there, sign in to Kick in Platforms.',
    );
  }
  return t(refused?.error ?? '');
}

/** Whether the bot is heard in every chat that it is on for. */
export function checkSending(deps: SendingDeps, facts: Facts, add: Add) {
  const { hub, t, tp } = deps;
  const { enabled, platforms, timers } = facts.settings.sendaroBot;
  const openBot = openPage('bot', t);
  if (!enabled) {
    const detail = t("Timers, command replies and action chat messages won't post.");
    return add('info', t('Sendaro Bot is off'), { detail, fix: openBot });
  }

  // Chats that are off or not set up are dropped here without a result. checkConnections lists the
  // ones that aren't set up.
  const wanted = CHATS.filter(chat => own(platforms, chat) && isSetUp(deps, chat));
  const silent = new Map(wanted.map(chat => [chat, whyUnsaid(deps, facts, chat)]));
  for (const [chat, detail] of silent) {
    if (!detail) continue;
    // Kick's chat is read without a sign-in: only the bot lacks it.
    const isKick = chat === 'kick';
    // whyUnsaid hands back text only, so the hub is asked again for the flag that decides severity
    // and button.
    const isImpossible = hub.whyNoPost(chat)?.unsupported === true;
    const label = isKick
      ? t("Sendaro Bot can't post in Kick chat yet")
      : t("Can't send chat on {value}", { value: platformLabel(chat) });
    const fix = isImpossible ? openBot : openPage('platforms', t);
    const isSignedOut = chat === 'twitch' && facts.twitch.isRefused;
    // Points at the id that checkConnections gives its expired-login result, so both are known to
    // have one cause.
    const causedBy = isSignedOut ? TWITCH_LOGIN : undefined;
    // Where the bot is on by itself, nobody has chosen what can't be, and nobody could change it.
    const isNobodysWish = isImpossible && Object.hasOwn(everywhere, chat);
    // An unsupported chat is info if it has a key in everywhere, else warn. Kick that merely lacks
    // a sign-in is warn, and an expired Twitch login is fail.
    const status = isNobodysWish ? 'info' : isImpossible || isKick ? 'warn' : 'fail';
    add(status, label, { detail, fix, causedBy });
  }
  const heard = wanted.filter(chat => !silent.get(chat));
  if (heard.length > 0) {
    add('pass', t('Can send chat on {value}', { value: inARow(heard.map(platformLabel)) }));
  }

  // This looks back at posts already tried, so it can stand beside a pass for the same chats.
  if (hub.outbound.health.isDegraded()) {
    const detail = t("Sendaro Bot's last few posts failed. Its log says why.");
    add('fail', t('Recent bot messages failed to send'), { detail, fix: openPage('botLog', t) });
  }
  const running = timers.filter(timer => timer.enabled);
  if (running.length > 0) {
    const names = inARow(running.map(({ name }) => name || t('(unnamed)')));
    const detail = t(verbatim('{names}'), { names });
    add('pass', tp(running.length, '1 timer enabled', '{count} timers enabled'), { detail });
  }
}
