import { asNumber, asText, type Kept, list, record, text } from './rules.ts';
import { section } from './schema.ts';

const entry = record(
  {
    label: value => asText(80)(value).trim(),
    /** 0 keeps an entry off the wheel. An empty weight counts as 1. */
    weight: value => (value === 0 ? 0 : asNumber(0, 1000, 1)(value)),
    color: text(16),
  },
  ({ label }) => label !== '',
);
export type WheelEntry = Kept<typeof entry>;

export const isOnWheel = ({ label, weight }: WheelEntry) => label.trim() !== '' && weight > 0;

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
