import type { RelayState } from './useRelay.ts';

/** One of the check before going live isn't shown again. `hidden`: those that the check knows of. */
export const hideReminder = (
  { settings, setRelay }: Pick<RelayState, 'settings' | 'setRelay'>,
  id: string,
  hidden: readonly string[] = [],
) => setRelay({ hiddenChecks: [...(settings.hiddenChecks ?? hidden), id] });
