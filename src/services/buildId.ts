import { keep, recall } from './stored.ts';

/** The server adds this parameter to the address of every page that it hands out. */
const BUILD_PARAMETER = '_v';

/** Reloads the page when the app behind it has become another one. Null stands for a page that can't tell yet. */
export function followBuild() {
  const stored = `buildId:${location.pathname}`;
  let known = new URLSearchParams(location.search).get(BUILD_PARAMETER) ?? recall(stored);

  /** True when the page is on its way out, and nothing more should be done with it. */
  return (buildId: string) => {
    const before = known;
    known = buildId;
    // First of all: a page that reloads without having noted the new build would reload for ever.
    keep(stored, buildId);
    if (!before || before === buildId) return false;
    try {
      const address = new URL(location.href);
      address.searchParams.set(BUILD_PARAMETER, buildId);
      location.replace(address);
    } catch {
      location.reload();
    }
    return true;
  };
}
