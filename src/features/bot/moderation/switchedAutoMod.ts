import { WARNING } from '#shared/settings/sendaroBot/autoMod.ts';
import { forViewers } from '../parts/forViewers.ts';
import type { AutoMod } from './filters.ts';

/** As the streamer switches it by hand. */
export const switchedAutoMod = ({ warn, ...rest }: AutoMod, enabled: boolean): AutoMod => ({
  ...rest,
  enabled,
  warn: { ...warn, template: forViewers(warn.template, WARNING) },
});
