/*
 * Draws a card for each giver and lets it begin to leave shortly before it expires. The list comes
 * from the chat window, each Supporter times its own exit, and the look joins the gift settings
 * with the font and width of the window.
 */
import './cards.css';
import { useEffect, useMemo, useState } from 'react';
import { useSetting } from '../../../live/index.tsx';
import { type GiftAlertSettings, type GiftCard, GiftCardView } from '../../alerts/gifts/index.ts';
import { useChatWindow, useShown, useWindowSettings } from '../window/chatWindow.ts';
import { LEAVE_MS } from './activity.ts';
import { Reveal } from './Reveal.tsx';

/** Whether a time of the page's own clock is over. */
function useIsPast(time: number) {
  // Keeps the time that passed and not a plain true. When a further gift moves the expiry on, past
  // no longer equals time, and the card counts as staying at once, without a reset.
  const [past, setPast] = useState(0);
  useEffect(() => {
    // A card that expires at 9000 starts to leave at 8680, so at 8000 this waits 680 ms. A time
    // already over gives a negative delay, which runs as soon as possible.
    const timer = setTimeout(() => setPast(time), time - performance.now());
    return () => clearTimeout(timer);
  }, [time]);
  return past === time;
}

function Supporter({ card, settings }: { card: GiftCard; settings: GiftAlertSettings }) {
  return (
    <Reveal isLeaving={useIsPast(card.expireAt - LEAVE_MS)}>
      <GiftCardView card={card} settings={settings} />
    </Reveal>
  );
}

/** A card for each who gives, which counts up while they go on. */
export function Supporters() {
  const cards = useShown(useChatWindow().cards);
  const gifts = useSetting('giftAlertOverlay');
  const { fontFamily, width } = useWindowSettings().settings;
  const settings = useMemo(() => ({ ...gifts, fontFamily, width }), [gifts, fontFamily, width]);
  return cards.map(card => <Supporter key={card.id} card={card} settings={settings} />);
}
