import { itemsOf, own, toText } from '#shared/settings/rules.ts';

/** "143.0.10.1" is newer than "143.0.9.7". */
const byAge = new Intl.Collator('en', { numeric: true });

/** Of Microsoft's list of its Edge products: the one that most people have. Empty when it isn't there. */
export function newestVersion(products: unknown): string {
  const stable = itemsOf(products).find(product => own(product, 'Product') === 'Stable');
  const versions = itemsOf(own(stable, 'Releases'))
    .filter(release => own(release, 'Platform') === 'Windows' && own(release, 'Architecture') === 'x64')
    .map(release => toText(own(release, 'ProductVersion')));
  return versions.sort(byAge.compare).at(-1) ?? '';
}
