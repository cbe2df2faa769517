import type { Words } from '#shared/amountWords.ts';
import type { Store } from '../../store/index.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  viewerWords: Pick<Words, 't' | 'tp'>;
}

/** What viewers earn, as chat calls it: in their language, until the streamer names it. */
export function createCurrency({ store, viewerWords: { t, tp } }: Deps) {
  function own() {
    const { name } = store.settings.sendaroBot.points;
    return name === 'points' ? '' : name;
  }
  return {
    name: () => own() || t('points'),
    /** "50 points" */
    sum: (amount: number) =>
      own() ? `${amount} ${own()}` : tp(amount, '{amount} points', '{amount} points', { amount }),
  };
}
export type Currency = ReturnType<typeof createCurrency>;
