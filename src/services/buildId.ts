import { keep, recall } from './stored.ts';

/** The server adds this parameter to the address of every page that it hands out. */
const BUILD_PARAMETER = '_v';

const preparations = new Set<() => Promise<void>>();

/** What a page still has to do before it makes way for the one of another build. Answers what takes that back. */
export function beforeNewBuild(prepare: () => Promise<void>) {
  preparations.add(prepare);
  return () => {
    preparations.delete(prepare);
  };
}

function leaveFor(buildId: string) {
  try {
    const address = new URL(location.href);
    address.searchParams.set(BUILD_PARAMETER, buildId);
    location.replace(address);
  } catch {
    location.reload();
  }
}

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
    if (preparations.size === 0) leaveFor(buildId);
    else void Promise.allSettled([...preparations].map(prepare => prepare())).then(() => leaveFor(buildId));
    return true;
  };
}
