import { t } from '../../i18n/index.ts';

/** The accessible name of a control that stands in each row of a list: "Duplicate: Raid shoutout". */
export const withName = (control: string, name: string) =>
  name.trim() ? t('{control}: {name}', { control, name }) : control;
