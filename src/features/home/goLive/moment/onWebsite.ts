import type { MomentAction, MomentView } from './types.ts';

const LEADS_ON = new Set<MomentAction['act']>(['tab', 'setup', 'platforms']);

/** The card as the service's website shows it: without what has to be pressed on the PC. */
export function onWebsite(moment: MomentView, canEnd: boolean): MomentView {
  const offered = (action?: MomentAction) =>
    action && (LEADS_ON.has(action.act) || (action.act === 'stop' && canEnd)) ? action : undefined;
  return {
    ...moment,
    primary: offered(moment.primary),
    secondary: offered(moment.secondary),
    dest: false,
  };
}
