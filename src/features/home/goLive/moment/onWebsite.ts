import type { MomentAction, MomentView } from './types.ts';

const OFFERED = new Set<MomentAction['act']>(['recap', 'setup', 'platforms', 'stop']);

/** The card as the service's website shows it: without what has to be pressed on the PC. */
export function onWebsite(moment: MomentView): MomentView {
  const offered = (action?: MomentAction) => (action && OFFERED.has(action.act) ? action : undefined);
  return {
    ...moment,
    primary: offered(moment.primary),
    secondary: offered(moment.secondary),
    dest: false,
  };
}
