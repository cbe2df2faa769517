import type { Switches } from './settings/rules.ts';

/** Platforms send "tip", and tip services "kofi_tip", whatever they are called. */
const isTip = (type: string) => type === 'tip' || type === 'kofi_tip';

/** Whether the streamer shows this type of event. One switch holds for every tip; older settings have two. */
export const isTypeOn = (types: Switches, type: string): boolean =>
  isTip(type) ? types.tip === true && types.kofi_tip !== false : types[type] === true;

/** Whether the streamer hides it. A type that their settings don't name is shown. */
export const isTypeOff = (types: Switches, type: string): boolean =>
  isTip(type) ? types.tip === false || types.kofi_tip === false : types[type] === false;

/** The switches that change with it. */
export const turnType = (type: string, on: boolean): Switches =>
  isTip(type) ? { tip: on, kofi_tip: on } : { [type]: on };
