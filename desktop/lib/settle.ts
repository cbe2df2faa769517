/** Runs once nothing was asked for during `ms`: whoever still edits moves it on. */
export function settle(run: () => void, ms: number) {
  let timer: NodeJS.Timeout | undefined;
  return {
    request() {
      clearTimeout(timer);
      timer = setTimeout(run, ms);
    },
    cancel: () => clearTimeout(timer),
  };
}
