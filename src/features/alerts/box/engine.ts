import { type AlertBox, alertTypeOf, lookFor, shouldShowAlert } from '#shared/alertRules.ts';
import type { Frame } from '#shared/contract/index.ts';
import type { PlatformEvent } from '#shared/records.ts';
import { isGiftRemoved, isTest, type Row } from '#shared/removal.ts';
import type { Censor } from '#shared/settings/censor.ts';
import { isText, toText } from '#shared/settings/rules.ts';
import { chatCensor, nameForViewers } from '../../../overlay/chatCensor.ts';
import { followApp } from '../../../overlay/followApp.ts';
import { isHeardHere } from '../../../overlay/heardHere.ts';
import { isPreview } from '../../../overlay/useOverlay.ts';
import { apiRequest } from '../../../services/api.ts';
import { peekAlertQueue } from '../alertBus.ts';
import { createHandover } from '../handover.ts';
import { isFree } from '../waiting.ts';
import { type Card, createOneAtATime, stayOf } from './oneAtATime.ts';
import { playAlertSound, prepareAlertSound } from './sound.ts';
import { spokenText } from './words.ts';

const SOURCE = 'alertbox';
/** The pages that show alerts, alone or with custom scenes. */
const KINDS = [SOURCE, 'alerts'];
/** Shorter than other overlays wait: an alert that nobody saw doesn't come again. */
const RETRY_MS = 700;

function speak({ event, look }: Card) {
  // The voice is heard on stream, wherever its alert is drawn.
  if (!look.ttsEnabled || event.previewOnly) return;
  // Stars are for the eye: speech has its own censor, and knows by the true name who may not be read aloud.
  const {
    platform = '',
    realUser: user = event.user,
    platformMessageId,
    wordsId,
    platformUserId,
    id,
    timestamp,
    realText = event.text,
  } = event;
  const text = spokenText(look, { ...event, user: toText(user), text: realText });
  if (!text) return;
  // Every page that shows the alert asks. The app speaks each key once.
  const key = [platform, alertTypeOf(event), platformMessageId || id || `${user}|${timestamp}`].join('|');
  apiRequest('POST /api/alertbox/speak', {
    body: {
      text,
      key,
      platform,
      user: toText(user),
      userId: platformUserId,
      messageId: platformMessageId ?? wordsId,
      delayMs: look.ttsDelayMs,
    },
  }).catch((error: Error) => console.warn(`[alerts] an alert was not spoken: ${error.message}`));
}

interface Section extends AlertBox {
  censor: Censor;
}

interface Deps {
  /** Beside custom scenes on one page, where both take turns. */
  isCombined: boolean;
  draw: (card: Card | null) => void;
  /** The settings of all alerts, now and after each change. */
  onBox: (box: AlertBox) => void;
}

/** Turns the events of all platforms into alerts, one after the other. Answers what ends it. */
export function startAlertBox({ isCombined, draw, onBox }: Deps) {
  let box!: Section;
  const presenter = createOneAtATime({
    lookFor(event) {
      const look = lookFor(box, event);
      return event.isMuted ? { ...look, soundEnabled: false, videoAudio: false } : look;
    },
    draw,
    onShow(card) {
      playAlertSound(card.look);
      speak(card);
    },
  });

  function presentAlert(event: PlatformEvent) {
    const look = lookFor(box, event);
    const replace = look.whenBusy === 'replace';
    const queue = peekAlertQueue();
    if (!queue) return presenter.present(event, { replace });
    // Its turn has come: a card that still fades gives way, or each alert would start later than its turn.
    queue.enqueue(() => presenter.show(event), {
      source: SOURCE,
      durationMs: stayOf(look),
      replace,
      isFree: isFree(event.type, event.money?.usd),
      about: event,
    });
  }

  const isWanted = (event: PlatformEvent) => shouldShowAlert(box, event, isCombined);

  /** What waits on the page, of one source or of all, and the alert on screen. */
  function drop(isGone: (about: Row) => boolean, source?: string) {
    peekAlertQueue()?.drop(isGone, source);
    presenter.drop(isGone);
  }

  async function take({ message }: Frame<'chat' | 'previewChat'>) {
    if (message.kind !== 'event' || !isWanted(message)) return;
    const censor = chatCensor(box.censor);
    const { text, user } = message;
    // On stream nothing waits: what clears the page next would come too early.
    const isMuted = isPreview && !(await isHeardHere(KINDS, message));
    presentAlert({
      ...message,
      ...(censor && isText(text) && { text: censor(text), realText: text }),
      // Bad words come as the names of followers too.
      ...(censor && isText(user) && { user: nameForViewers(box.censor, user), realUser: user }),
      ...(isMuted && { isMuted }),
    });
  }

  const { takeLeft, stop } = createHandover('sendaro.waitingAlerts', {
    finish: () => (peekAlertQueue() ?? presenter).finish(),
    waiting: () => (peekAlertQueue()?.waitingOf(SOURCE) as PlatformEvent[]) ?? presenter.waiting(),
  });

  const disconnect = followApp<Section>({
    pick: ({ alertBoxOverlay: sent, censor }, old) =>
      sent && {
        ...sent,
        censor: censor ?? old?.censor,
        eventTypes: { ...old?.eventTypes, ...sent.eventTypes },
        platforms: { ...old?.platforms, ...sent.platforms },
      },
    keepsMissing: true,
    onlyEvents: true,
    retryMs: RETRY_MS,
    onSection(next) {
      box = next;
      onBox(box);
      prepareAlertSound(box);
      // Bots may follow by the dozen until the streamer switches these alerts off.
      drop(about => !isWanted(about as PlatformEvent), SOURCE);
      takeLeft().filter(isWanted).forEach(presentAlert);
    },
    frames: {
      chat: take,
      ...(isPreview && { previewChat: take }),
      // What only the preview shows is no matter of the stream.
      clearTests: () => drop(about => isTest(about) && !about.previewOnly),
      chatRemove: removal => drop(about => isGiftRemoved(about, removal)),
      clear() {
        peekAlertQueue()?.clearQueue(SOURCE);
        presenter.clear();
      },
    },
  });
  return () => {
    stop();
    disconnect();
    presenter.clear();
  };
}
