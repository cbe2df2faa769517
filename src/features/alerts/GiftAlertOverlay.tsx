/*
 * Turns chat messages from the overlay's connection into gift cards and draws them in a corner or
 * the centre. A message passes the censor, then goes to the stack, which decides on the cards and
 * hands them back through draw. The stack also gets the chime to ring. In a preview without cards,
 * a sample takes their place.
 */
import '../../overlay/narrow.css';
import '../../overlay/page.css';
import { useEffect, useState } from 'react';
import type { ShownMessage } from '#shared/contract/hub.ts';
import type { Censor } from '#shared/settings/censor.ts';
import { DEFAULTS, type Settings } from '#shared/settings/index.ts';
import { isText } from '#shared/settings/rules.ts';
import { nameForViewers } from '../../overlay/chatCensor.ts';
import { isHeardHere } from '../../overlay/heardHere.ts';
import { SampleTag } from '../../overlay/SampleTag.tsx';
import { useGlide } from '../../overlay/useGlide.ts';
import { isPreview, useOverlay } from '../../overlay/useOverlay.ts';
import { createChimeSink } from '../chat/sounds/index.ts';
import type { GiftAlertSettings, GiftCard } from './gifts/cards.ts';
import { GiftCardView } from './gifts/GiftCardView.tsx';
import { SAMPLE_GIFT, staying } from './gifts/sample.ts';
import { createGiftStack } from './gifts/stack.ts';

/**
 * A position that isn't in this list is drawn at the top left.
 */
const PLACES = ['top-right', 'bottom-left', 'bottom-right', 'center'];

const play = createChimeSink();
async function chime(volume: number, message: ShownMessage) {
  // Whether the sound belongs here is answered later, so the bell may ring a little after its card
  // is drawn.
  if (await isHeardHere(['giftalert'], message)) play('bell', volume);
}

const { eventTypes, platforms } = DEFAULTS.settings.giftAlertOverlay;
interface Section extends GiftAlertSettings {
  censor: Censor;
}

/**
 * The two nested maps are merged one by one, because a plain spread would lose the defaults for
 * event types or platforms that the sent settings don't name. A missing section is passed on as it
 * is.
 */
const pick = ({ giftAlertOverlay: sent, censor }: Settings) =>
  sent && {
    ...sent,
    censor,
    eventTypes: { ...eventTypes, ...sent.eventTypes },
    platforms: { ...platforms, ...sent.platforms },
  };

/** A card for every gift, sub and tip, in OBS or in a window above the game. */
export default function GiftAlertOverlay() {
  const [cards, draw] = useState<readonly GiftCard[]>([]);
  // Made once for the life of the component; a stack made on each draw would forget its cards.
  const [stack] = useState(() => createGiftStack({ draw, chime }));
  // The returned function is the cleanup, so the stack is cleared when the overlay goes away.
  useEffect(() => stack.clear, [stack]);
  const list = useGlide();
  const showGift = ({ message }: { message: ShownMessage }, now: Section) => {
    const { user } = message;
    // The card shows the censored name, and the real one travels along as realUser. A message
    // without a text for its user is left as it came.
    const shown = isText(user) && { user: nameForViewers(now.censor, user), realUser: user };
    stack.showGift({ ...message, ...shown }, now);
  };
  const settings = useOverlay<Section>(pick, {
    keepsMissing: true,
    onlyEvents: true,
    frames: {
      chat: showGift,
      ...(isPreview && { previewChat: showGift }),
      clear: stack.clear,
      clearTests: stack.clearTests,
    },
  });

  // Stands after all hooks, which have to run in the same order on each draw.
  if (!settings) return null;
  const { position, edgeX, edgeY, width } = settings;
  const isSample = isPreview && cards.length === 0;
  return (
    <div className="overlay-page">
      <div
        ref={list}
        className="gift-stack"
        data-place={PLACES.includes(position) ? position : 'top-left'}
        style={{ '--edge-x': `${edgeX}px`, '--edge-y': `${edgeY}px`, '--width': `${width}px` }}
      >
        {cards.map(card => (
          <GiftCardView key={card.id} card={card} settings={settings} />
        ))}
        {isSample && <GiftCardView card={SAMPLE_GIFT} settings={staying(settings)} />}
      </div>
      <SampleTag show={isSample} />
    </div>
  );
}
