import { asNumber, asText, type Kept, list, record, text } from './rules.ts';
import { section } from './schema.ts';

const entry = record(
  {
    label: value => asText(80)(value).trim(),
    /** An empty weight counts as 1. */
    weight: asNumber(0, 1000, 1),
    color: text(16),
  },
  ({ label }) => label !== '',
);
export type WheelEntry = Kept<typeof entry>;

export const wheelEntries = list(64, entry);

export const wheel = section({
  items: wheelEntries,
  overlay: {
    size: 480,
    fontSize: 15,
    fontFamily: 'Nunito',
    /** "shorten" cuts long labels, "shrink" writes them smaller first. */
    longLabels: 'shorten',
    sound: true,
    soundVolume: 0.5,
  },
});
