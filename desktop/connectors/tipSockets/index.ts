import { type LiveTipService, TIP_SERVICES } from '#shared/tipServices.ts';
import type { Store } from '../../store/index.ts';
import type { ServiceAddresses } from '../serviceAddresses.ts';
import { createFeed, type Dial, TIMES, type Tip } from './feed.ts';
import { streamelements } from './streamelements.ts';
import { streamlabs } from './streamlabs.ts';
import { tipeee } from './tipeee.ts';

export { amountOf, type Tip } from './feed.ts';
export { readTipeee } from './tipeee.ts';

interface Deps {
  addresses: Pick<ServiceAddresses, LiveTipService>;
  saved: () => Store['donations'];
  /** Its token is good. */
  onLetIn: (service: LiveTipService) => void;
  onTip: (service: LiveTipService, tip: Tip) => void;
  /** How a service stands has changed. */
  onChange?: (service: LiveTipService) => void;
  times?: Partial<typeof TIMES>;
}

/** The tips of services that can't call a computer at home: the app dials out to them. Opens nothing until `sync`. */
export function createTipSockets({ addresses, saved, onLetIn, onTip, onChange, times }: Deps) {
  const feedOf = (service: LiveTipService, dial: Dial) =>
    createFeed({
      name: TIP_SERVICES[service].name,
      address: addresses[service],
      dial,
      onLetIn: () => onLetIn(service),
      onTip: tip => onTip(service, tip),
      onChange: () => onChange?.(service),
      times: { ...TIMES, ...times },
    });
  const feeds = {
    streamlabs: feedOf('streamlabs', streamlabs),
    streamelements: feedOf('streamelements', streamelements),
    tipeee: feedOf('tipeee', tipeee),
  };
  const all = Object.entries(feeds) as [LiveTipService, (typeof feeds)[LiveTipService]][];

  return {
    /** Brings all in line with the saved settings. `typed`: whose token was given just now. */
    sync(typed: readonly string[] = []) {
      for (const [service, feed] of all) {
        const { enabled, token, reached } = saved()[service];
        feed.follow(enabled ? token.trim() : '', { isTyped: typed.includes(service), hasWorked: reached });
      }
    },
    status: (service: LiveTipService) => feeds[service].status(),
    /** A tip that came another way, such as a webhook. It counts once, whichever way is faster. */
    take: (service: LiveTipService, id: unknown, tip: Tip) => feeds[service].take(id, tip),
    wake() {
      for (const [, feed] of all) feed.wake();
    },
    stop() {
      for (const [, feed] of all) feed.follow('');
    },
  };
}
