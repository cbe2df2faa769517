import type { Words } from '#shared/amountWords.ts';
import { currencyName } from '#shared/settings/usualWords.ts';
import type { Store } from '../../store/index.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  viewerWords: Pick<Words, 't' | 'tp'>;
}

/** What viewers earn, as chat calls it: in their language, until the streamer names it. */
export function createCurrency({ store, viewerWords: { t, tp } }: Deps) {
  const name = () => currencyName(store.settings.sendaroBot.points.name, { t });
  return {
    name,
    /** "50 points" */
    sum: (amount: number) =>
      name() === t('points')
        ? tp(amount, '{amount} points', '{amount} points', { amount })
        : `${amount} ${name()}`,
  };
}
export type Currency = ReturnType<typeof createCurrency>;
