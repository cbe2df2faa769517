import { appAnswers } from './appAnswers.ts';
import { keep, recall } from './stored.ts';

/** The server adds this parameter to the address of every page that it hands out. */
const BUILD_PARAMETER = '_v';

/** Ends when the page can go. Answers what it does last of all. */
type Prepare = () => Promise<() => void>;
const preparations = new Set<Prepare>();

/** What a page still has to do before it makes way for the one of another build. Answers what takes that back. */
export function beforeNewBuild(prepare: Prepare) {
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

/** The build that it makes way for. */
let next: string | null = null;

async function makeWayFor(buildId: string) {
  const isUnderWay = next !== null;
  next = buildId;
  if (isUnderWay) return;
  const prepared = await Promise.allSettled([...preparations].map(prepare => prepare()));
  // It may have closed again meanwhile.
  await appAnswers();
  for (const step of prepared) if (step.status === 'fulfilled') step.value();
  leaveFor(next);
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
    else void makeWayFor(buildId);
    return true;
  };
}
