import { valueInText, type Words } from '#shared/amountWords.ts';
import type { Call } from '#shared/chatCommands/calls.ts';
import type { CustomSceneFrames, SceneEventContext } from '#shared/contract/customScenes.ts';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Broadcast } from '#shared/contract/index.ts';
import type { MoneyAmount, PlatformEvent } from '#shared/records.ts';
import { isTest } from '#shared/removal.ts';
import { type ShownKind, shownKind } from '#shared/shownKind.ts';
import { normalize } from '../../platforms/index.ts';
import type { Store } from '../../store/index.ts';

interface Scene {
  id: string;
  trigger?: { type?: string; platform?: string };
}
type Play = CustomSceneFrames['customScenePlay'];

/** The trigger whose scenes an event starts. A "manual" one only plays when it is told to. */
const TRIGGERS: Partial<Record<ShownKind, string>> = {
  follow: 'follow',
  sub: 'sub',
  member: 'sub',
  gift: 'gift',
  gift_sub: 'gift',
  raid: 'raid',
};

function isStartedBy(event: PlatformEvent, { type = '', platform }: NonNullable<Scene['trigger']>) {
  if (platform && platform !== '*' && platform !== event.platform) return false;
  // Whoever gave the subs has started a scene already, however many got one.
  const isReceiver = event.eventClass === 'sub_gift_received';
  return !isReceiver && TRIGGERS[shownKind(event)] === type;
}

/** Who and what started a scene: its texts and pictures name them. */
function contextOf(message: Readonly<Record<string, unknown>>, words: Words): SceneEventContext {
  const event = normalize({ ...message });
  return {
    user: String(message.user || message.nickname || ''),
    userId: String(message.platformUserId ?? ''),
    platform: String(message.platform ?? ''),
    avatarUrl: (message.avatarUrl as string | null) || null,
    eventType: String(message.type ?? ''),
    value: (message.value as string | number | null) ?? '',
    amount: valueInText(event, words),
    usd: (event.money as MoneyAmount | undefined)?.usd ?? 0,
    giftName: String(message.giftName ?? ''),
    simulated: isTest(message),
  };
}

interface Deps {
  store: Pick<Store, 'settings'>;
  broadcast: Broadcast;
  /** In the language of the overlays. */
  words: Words;
}

/** Plays the streamer's own scenes. Whether one may play now is for the pages to say. */
export function createCustomScenes({ store, broadcast, words }: Deps) {
  const scenes = () => store.settings.customScenes.scenes;

  /** Pages tell two plays of one scene apart by the id that it answers. */
  function play(sceneId: string, eventContext: Play['eventContext']) {
    const playId = Date.now().toString(36) + Math.random().toString(36).slice(2, 6).padEnd(4, '0');
    broadcast('customScenePlay', { sceneId, playId, eventContext });
    return playId;
  }

  return {
    play,
    has: (sceneId: string) => scenes().some(({ id }) => id === sceneId),
    /** Answers who is named in it. */
    playFor(sceneId: string, message: Readonly<Record<string, unknown>>) {
      const context = contextOf(message, words);
      play(sceneId, context);
      return context;
    },
    /** Several scenes may play for one event, or one line that `calls` them. */
    playTriggered(message: ShownMessage, calls: readonly Call[] = []) {
      const called = calls.map(({ command }) => command.id);
      for (const { id, trigger } of scenes() as readonly Scene[]) {
        const isMeant =
          message.kind === 'event' ? trigger && isStartedBy(message, trigger) : called.includes(id);
        if (isMeant) play(id, contextOf(message, words));
      }
    },
  };
}
export type CustomScenes = ReturnType<typeof createCustomScenes>;
