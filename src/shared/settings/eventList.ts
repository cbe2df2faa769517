import type { Switches } from './rules.ts';
import { section } from './schema.ts';

/** The latest supporter events, newest on top. */
export const eventList = section({
  max: 6,
  fontFamily: 'Nunito',
  fontSize: 22,
  textColor: '#ffffff',
  accentColor: '#c4b5fd',
  bgColor: '#0b0b10',
  /** In percent; 0 draws no plate. */
  bgOpacity: 55,
  borderRadius: 14,
  showPlatform: true,
  align: 'left',
  types: {
    follow: true,
    sub: true,
    resub: true,
    gift_sub: true,
    virtual_gift: true,
    cheer: true,
    tip: true,
    superchat: true,
    raid: true,
  } as Switches,
  clearOnStreamStart: false,
});
