/*
 * Draws a tiny picture for each source from plain SVG shapes, on a field of 64 by 40 units. A few
 * helpers make bars, plates, dots and hearts, others join these into lines, rows and cards, and
 * `STILLS` puts them together by address. That table is built once, when the module loads, and
 * `Still` just looks a picture up. The helpers' colours are CSS variables, so the pictures follow
 * the page's styles.
 */
import type { ReactNode } from 'react';

const WORDS = 'var(--text-1)';
const DIM = 'var(--text-4)';
const PLATE = 'var(--ink-700)';
const FILL = 'var(--accent-light)';

/**
 * `x` and `y` are the top left corner. Half the height as radius makes the ends round: 1.5 for the
 * usual 3.
 */
const bar = (x: number, y: number, width: number, color = WORDS, height = 3) => (
  <rect key={`${x} ${y}`} x={x} y={y} width={width} height={height} rx={height / 2} fill={color} />
);
const plate = (x: number, y: number, width: number, height: number, color = PLATE, round = 4) => (
  <rect key={`${x} ${y}`} x={x} y={y} width={width} height={height} rx={round} fill={color} />
);
/**
 * Here `x` and `y` are the centre, unlike for `bar` and `plate`.
 */
const dot = (x: number, y: number, radius: number, color: string) => (
  <circle key={`${x} ${y}`} cx={x} cy={y} r={radius} fill={color} />
);
/**
 * The path is drawn about 10 units wide, so a `size` of 14 scales it by 1.4. The move stands
 * before the scale in the transform, which keeps `x` and `y` in units of the picture.
 */
const heart = (x: number, y: number, size: number, color: string) => (
  <path
    key={`${x} ${y}`}
    transform={`translate(${x} ${y}) scale(${size / 10})`}
    d="M5 9 1 5a2.6 2.6 0 0 1 4-3.4A2.6 2.6 0 0 1 9 5Z"
    fill={color}
  />
);

/**
 * `y` is the top of the line. The plate is 10 high, so the dot sits at y + 5 and the words, 3
 * high, begin at y + 3.5 to be centred. A width of 30 gives a plate from 18 to 48 and words from
 * 23 to 43, with 5 units free at either end.
 */
const chatLine = (y: number, width: number, color: string) => [
  dot(11, y + 5, 4, color),
  plate(18, y, width, 10, PLATE, 5),
  bar(23, y + 3.5, width - 10),
];
/**
 * A width of 44 gives a plate from 8 to 52 and words from 17 to 48. A `width` of 13 or less would
 * leave no room for the words.
 */
const eventRow = (y: number, width: number, color: string) => [
  plate(8, y, width, 8),
  dot(13, y + 4, 1.5, color),
  bar(17, y + 2.5, width - 13),
];
/**
 * `part` goes from 0 to 1: 0.75 covers 36 of the 48 units. The coloured plate has to come after
 * the empty one, and the words after both, since SVG paints later shapes on top.
 */
const filled = (y: number, part: number, color = FILL, height = 8) => [
  plate(8, y, 48, height),
  plate(8, y, 48 * part, height, color),
  bar(12, y + height / 2 - 1, 12, WORDS, 2),
];
/**
 * Used twice: by itself for `/?obs=alertbox`, and with two small plates beside it for
 * `/?obs=alerts`. The card is written out because `plate` has no outline.
 */
const alertCard = [
  <rect key="card" x={14} y={5} width={36} height={30} rx={4} fill={PLATE} stroke={FILL} />,
  heart(27, 9, 10, 'var(--success)'),
  bar(22, 22, 20, 'var(--success)'),
  bar(25, 28, 14, WORDS, 2),
];
/**
 * A plate with a thin stripe at its left end, a dot and a name. For a width of 38 the plate ends
 * at 44 and the name at 40.
 */
const joined = (y: number, width: number, color: string) => [
  plate(6, y, width, 10),
  bar(8, y + 2, 1.5, 'var(--info)', 6),
  dot(14, y + 5, 3, color),
  bar(20, y + 3.5, width - 18),
];

/** What viewers see of each source, by its address. */
const STILLS = {
  '/?obs=1': [...chatLine(5, 30, 'var(--pink)'), ...chatLine(19, 40, 'var(--info)')],
  '/?view=emotewall': ['🎉', '🔥', '💜'].map((emoji, index) => (
    <text key={emoji} x={8 + index * 18} y={[18, 32, 16][index]} fontSize={14}>
      {emoji}
    </text>
  )),
  '/?view=vrchat': [8, 17, 26].flatMap((y, index) => [
    bar(8, y, 10, ['var(--pink)', 'var(--info)', 'var(--success)'][index]),
    bar(21, y, [22, 32, 14][index]!),
  ]),
  '/?obs=alerts': [...alertCard, plate(4, 26, 7, 9, FILL, 2), plate(53, 5, 7, 9, 'var(--pink)', 2)],
  '/?obs=alertbox': alertCard,
  '/?obs=giftalert': [
    plate(6, 11, 52, 18, PLATE, 9),
    dot(15, 20, 5, 'var(--info)'),
    bar(23, 15.5, 14),
    bar(23, 21.5, 10, DIM),
    <text key="gift" x={42} y={25} fontSize={12}>
      🎁
    </text>,
  ],
  '/?obs=customscenes': [
    plate(8, 6, 22, 16, FILL, 2),
    dot(15, 12, 2.5, 'var(--warning)'),
    bar(20, 27, 34, WORDS, 5),
    heart(42, 7, 11, 'var(--pink)'),
  ],
  '/?view=eventlist': [
    ...eventRow(5, 44, 'var(--tw)'),
    ...eventRow(16, 34, 'var(--kick)'),
    ...eventRow(27, 40, 'var(--yt)'),
  ],
  '/?view=tiktoklikes': [
    heart(10, 20, 14, 'var(--pink)'),
    heart(27, 7, 11, 'var(--info)'),
    heart(42, 18, 13, 'var(--danger)'),
  ],
  '/?view=tiktokjoins': [...joined(12, 38, 'var(--pink)'), ...joined(25, 30, 'var(--info)')],
  '/?view=goals': [...filled(8, 0.7, FILL, 10), ...filled(22, 0.4, 'var(--success-dim)', 10)],
  '/?view=timer': (
    <text x={32} y={26} fontSize={17} fontWeight={800} textAnchor="middle" fill={WORDS}>
      5:00
    </text>
  ),
  '/?view=poll': [
    bar(8, 4, 26),
    ...filled(11, 0.75, FILL, 7),
    ...filled(20, 0.4, FILL, 7),
    ...filled(29, 0.2, FILL, 7),
  ],
  '/?view=wheel': [
    dot(32, 20, 16, FILL),
    <path key="a" d="M32 20V4a16 16 0 0 1 14 24Z" fill="var(--pink)" />,
    <path key="b" d="M32 20 46 28a16 16 0 0 1-28 0Z" fill="var(--warning)" />,
    dot(32, 20, 3, WORDS),
  ],
  '/?view=labels': [7, 18, 29].flatMap((y, index) => [
    bar(8, y, 16, DIM, 4),
    bar(27, y, [22, 16, 26][index]!, WORDS, 4),
  ]),
  '/?view=carrousel': [plate(7, 12, 50, 16, WORDS, 8), bar(14, 18, 36, 'var(--ink-900)', 4)],
  '/?obs=tts': [
    plate(8, 14, 22, 12, PLATE, 6),
    bar(13, 18.5, 12),
    plate(33, 14, 24, 12, WORDS, 6),
    bar(38, 18.5, 14, 'var(--ink-900)'),
  ],
  '/?view=ttsaudio': [6, 14, 22, 12, 26, 16, 8].map((height, index) =>
    bar(10 + index * 6.5, 20 - height / 2, 3, FILL, height),
  ),
  '/?obs=nowplaying': [
    plate(6, 10, 52, 20, WORDS, 10),
    dot(16, 20, 7, FILL),
    dot(16, 20, 2, WORDS),
    bar(27, 15.5, 22, 'var(--ink-900)'),
    bar(27, 22, 14, DIM),
  ],
  '/?view=docks': [
    plate(6, 5, 30, 30, PLATE, 3),
    plate(39, 5, 19, 13, PLATE, 3),
    plate(39, 22, 19, 13, FILL, 3),
  ],
} satisfies Record<string, ReactNode>;

/**
 * Comes from the keys, so an address without a still is a type error wherever `Still` is used.
 * That works because `satisfies` checks the values but keeps the exact keys; with a
 * `Record<string, ReactNode>` annotation this would be any string.
 */
export type SourceAddress = keyof typeof STILLS;

/** A small still of an overlay, which loads nothing of it. */
export const Still = ({ of: address }: { of: SourceAddress }) => (
  <svg className="source-still" viewBox="0 0 64 40" aria-hidden="true">
    {STILLS[address]}
  </svg>
);
