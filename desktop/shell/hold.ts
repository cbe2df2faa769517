const LONGEST_HOLD_MS = 5000;

/** Waits for the last writes of whoever asked for it, but never so long that a quit seems to hang. */
export async function settle(held: Promise<unknown>[]) {
  let timer: NodeJS.Timeout | undefined;
  const patience = new Promise(resolve => {
    timer = setTimeout(resolve, LONGEST_HOLD_MS);
  });
  await Promise.race([Promise.allSettled(held), patience]);
  clearTimeout(timer);
}
