/** How strong each hour of the week usually is, before anything is known of the streamer's own posts. */
import type { SchedulerPlatform } from '#shared/contract/videoScheduler.ts';

/** By weekday, 0 being Sunday, and hour. */
export type Grid = readonly (readonly number[])[];

/**
 * The value of an hour that no table names. gridOfDays also gives it to weekdays without data.
 */
export const USUAL = 40;
/**
 * The position is the weekday number, so the order must stay the one getDay uses.
 */
const DAYS = ['Sun', 'Mon', 'Tue', 'Wed', 'Thu', 'Fri', 'Sat'];
type Category = 'gaming' | 'lifestyle' | 'educational' | 'entertainment' | 'music';

/** As "Sun 19=72 20=75, Mon 20=65". */
const NOTABLE: Record<SchedulerPlatform, Record<Category, string>> = {
  youtube: {
    gaming:
      'Sun 19=72 20=75 21=72, Mon 20=65 21=68, Tue 20=70 21=72, Thu 19=75 20=80 21=80, Fri 14=72 15=75 19=78 20=80, Sat 14=68 15=72 19=72 20=75',
    lifestyle: 'Tue 11=70 12=72, Wed 11=70 12=72, Thu 15=70 16=72, Fri 12=68 13=70',
    educational: 'Mon 8=70 9=72, Tue 8=72 9=75, Wed 8=70 9=72',
    entertainment: 'Thu 16=70 17=72, Fri 14=72 15=75 19=78, Sat 14=72 15=75',
    music: 'Wed 19=70 20=72, Thu 19=75 20=78, Fri 12=72 13=75',
  },
  instagram: {
    gaming:
      'Sun 20=72 21=75, Tue 11=70 12=72, Wed 11=68 12=70, Thu 20=72 21=75, Fri 11=72 12=75 20=70, Sat 20=72 21=70',
    lifestyle: 'Mon 8=70 9=72, Tue 11=75 12=78, Wed 11=72 12=75, Thu 8=70',
    educational: 'Mon 9=68, Tue 9=70, Wed 9=68, Thu 9=72',
    entertainment: 'Thu 17=70, Fri 12=72 14=75, Sat 12=72 14=70',
    music: 'Wed 12=70 13=72, Thu 12=72 13=75, Fri 12=75 13=78',
  },
  tiktok: {
    gaming: 'Sun 20=75 21=78, Tue 19=72 20=75, Thu 19=80 20=82 21=78, Fri 11=72 12=75 20=78, Sat 20=75 21=72',
    lifestyle: 'Mon 19=70, Tue 19=72, Wed 19=75, Thu 17=72 18=75, Fri 11=72 12=75',
    educational: 'Mon 20=68, Tue 20=70, Wed 20=72',
    entertainment: 'Thu 19=72 20=75, Fri 11=72 14=75 20=78, Sat 20=75',
    music: 'Wed 19=72, Thu 19=75 20=78, Fri 20=80, Sat 20=75',
  },
  twitter: {
    gaming: 'Mon 8=65 18=68, Tue 8=65 18=68, Thu 8=65 18=70 19=72, Fri 14=68 15=70 18=72, Sat 14=68 15=70',
    lifestyle: 'Mon 8=68, Tue 8=68 12=65, Wed 8=68 12=65, Thu 8=65',
    educational: 'Mon 7=70 8=72, Tue 7=70 8=72, Wed 8=70, Thu 8=68',
    entertainment: 'Thu 18=68, Fri 12=65 14=68, Sat 14=65 15=68',
    music: 'Wed 8=70, Thu 8=68 18=70, Fri 8=70 18=72',
  },
};

/** Hours at which everybody posts, and what they are worth then. */
const CROWDED: Record<SchedulerPlatform, string> = {
  youtube: 'Fri 15=0.87 16=0.87, Sat 15=0.87 16=0.87, Thu 20=0.92',
  instagram: 'Tue 12=0.88, Wed 12=0.88, Thu 12=0.9',
  tiktok: 'Thu 20=0.88 21=0.88, Fri 20=0.88',
  twitter: 'Mon 8=0.9, Tue 8=0.9, Wed 8=0.9',
};

/**
 * Takes the tables' short form apart: "Sun 19=72 20=75, Mon 20=65" becomes day 0 hour 19 value 72,
 * day 0 hour 20 value 75, and day 1 hour 20 value 65. A misspelt weekday would get day -1, for
 * which gridOf has no row, and its assignment would throw.
 */
const read = (slots: string) =>
  slots.split(', ').flatMap(day => {
    const [name = '', ...hours] = day.split(' ');
    return hours.map(hour => {
      const [at, value] = hour.split('=').map(Number);
      return { day: DAYS.indexOf(name), hour: at!, value: value! };
    });
  });

/**
 * Notable values must be in place before the crowded hours are applied, since those multiply what
 * is there. YouTube gaming on Thursday at 20:00 goes from 80 to 80 * 0.92 = 73.6, rounded 74. An
 * hour that isn't notable is lowered from USUAL: 40 * 0.88 gives 35.
 */
function gridOf(platform: SchedulerPlatform, category: Category): Grid {
  const grid = DAYS.map(() => Array<number>(24).fill(USUAL));
  for (const { day, hour, value } of read(NOTABLE[platform][category])) grid[day]![hour] = value;
  for (const { day, hour, value } of read(CROWDED[platform])) {
    grid[day]![hour] = Math.round(grid[day]![hour]! * value);
  }
  return grid;
}

/**
 * Each grid is built once and then shared by all callers, so nobody may write to it; the readonly
 * Grid type guards that.
 */
const made = new Map<string, Grid>();

/** Null for a platform that nobody knows. An unknown category counts as gaming. */
export function priorsOf(platform: string, category: string): Grid | null {
  // Asks for own keys, so that a name such as "constructor", which every object inherits, doesn't
  // pass as a platform.
  if (!Object.hasOwn(NOTABLE, platform)) return null;
  const known = platform as SchedulerPlatform;
  // Settled before the key is formed, so unknown categories share the grid of gaming instead of
  // adding entries to the map without end.
  const own = (Object.hasOwn(NOTABLE[known], category) ? category : 'gaming') as Category;
  const key = `${known} ${own}`;
  const grid = made.get(key) ?? gridOf(known, own);
  made.set(key, grid);
  return grid;
}
