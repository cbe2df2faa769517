/** The server adds this parameter to the address of every page that it hands out. */
const BUILD_PARAMETER = '_v';

function storage(use: (store: Storage, name: string) => string | null | undefined) {
  try {
    return use(localStorage, `buildId:${location.pathname}`) ?? null;
  } catch {
    // Forbidden or full: the page then knows its build for this one life only.
    return null;
  }
}

/** Reloads the page when the app behind it has become another one. Null stands for a page that can't tell yet. */
export function followBuild() {
  let known: string | null =
    new URLSearchParams(location.search).get(BUILD_PARAMETER) ??
    storage((store, name) => store.getItem(name));

  /** True when the page is on its way out, and nothing more should be done with it. */
  return (buildId: string) => {
    const before = known;
    known = buildId;
    // First of all: a page that reloads without having noted the new build would reload for ever.
    storage((store, name) => void store.setItem(name, buildId));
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
