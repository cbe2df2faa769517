import { coalesce } from './coalesce.ts';

/** The first call runs at once; those that follow within `ms` share one more run at the end of it. */
export function throttle(run: () => void, ms: number | (() => number)) {
  let again = false;
  const rest = coalesce(() => {
    if (again) call();
  }, ms);

  function call() {
    again = rest.pending();
    if (again) return;
    run();
    rest.request();
  }

  return { call, cancel: rest.cancel };
}
