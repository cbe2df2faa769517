import { t } from '../../../../i18n/index.ts';
import type { MomentAction, MomentView } from './types.ts';

const OFFERED = new Set<MomentAction['act']>(['recap', 'platforms', 'stop']);

/** The card as the service's website shows it: without what has to be pressed on the PC. */
export function onWebsite(moment: MomentView): MomentView {
  const offered = (action?: MomentAction) => (action && OFFERED.has(action.act) ? action : undefined);
  return {
    ...moment,
    primary: offered(moment.primary),
    secondary: offered(moment.secondary),
    note:
      moment.primary?.act === 'setup'
        ? t("Change this in the Sendaro app on your PC: it can't be changed from the website.")
        : moment.note,
    dest: false,
  };
}
