/*
 * Keeps a still of one feed fresh by asking for it anew every two seconds, as long as the feed is
 * on and its element is in view. The hook watches the element, starts followStills once both hold,
 * and stops it when either ends or the feed changes. The stills are object URLs that followStills
 * owns, so it frees the old one when another takes its place.
 */
import { type RefObject, useEffect, useState } from 'react';
import type { Feed } from '#shared/relay/destinations.ts';
import { APP_BASE } from '../../../../services/address.ts';

const EVERY_MS = 2000;

const stillAddress = (feed: Feed) => `${APP_BASE}/api/relay/still?feed=${feed}&t=${Date.now()}`;

/** Follows a feed in pictures; answers its stop. */
export function followStills(feed: Feed, show: (address: string) => void) {
  let address = '';
  let asked = 0;
  // The number of the latest request whose answer was taken. If request 2 answers before request
  // 1, this is 2, and the late answer is dropped because 1 < 2.
  let answered = 0;

  function become(next: string) {
    if (address) URL.revokeObjectURL(address);
    address = next;
    show(next);
  }
  async function ask() {
    asked += 1;
    const mine = asked;
    const picture = await fetch(stillAddress(feed), { cache: 'no-store' })
      .then(answer => (answer.status === 200 ? answer.blob() : null))
      .catch(() => null);
    // A slow picture never replaces a newer one.
    if (mine < answered) return;
    answered = mine;
    // A failed request or a status other than 200 clears the picture, while a 200 with an empty
    // body leaves the last one standing.
    if (!picture) become('');
    else if (picture.size > 0) become(URL.createObjectURL(picture));
  }
  void ask();
  const timer = setInterval(ask, EVERY_MS);
  return () => {
    clearInterval(timer);
    // A request still under way now counts as outdated, so it can't make an object URL after the
    // stop that nobody would free.
    answered = Number.POSITIVE_INFINITY;
    become('');
  };
}

/** What a feed looks like right now, while the element is on screen; "" without a picture. */
export function useStillPicture(element: RefObject<Element | null>, feed: Feed, isOn: boolean) {
  const [address, setAddress] = useState('');
  const [isSeen, setSeen] = useState(false);
  useEffect(() => {
    if (!isOn || !element.current) return;
    const observer = new IntersectionObserver(entries => setSeen(entries.at(-1)!.isIntersecting));
    observer.observe(element.current);
    return () => {
      observer.disconnect();
      setSeen(false);
    };
  }, [element, isOn]);
  useEffect(() => (isOn && isSeen ? followStills(feed, setAddress) : undefined), [feed, isOn, isSeen]);
  return address;
}
