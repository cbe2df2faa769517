/** Pictures of games that never were: the grounds on which viewers have to read an overlay. */

/** The same picture every time. */
function createDice(seed: number) {
  // The seed is the first state and each roll replaces it, so a picture depends on how many rolls
  // are made and in what order: one more roll early on shifts all that come after it.
  let state = seed;
  return (from: number, to: number) => {
    // Math.imul keeps the low 32 bits that a plain product of this size would round off, and the
    // mask drops the sign, so state stays within 0 and 0x7fffffff.
    state = (Math.imul(state, 1103515245) + 12345) & 0x7fffffff;
    // Seed 7 first gives 1282168116, a share of about 0.597; between -90 and 90 that is 17.47.
    return from + (state / 0x7fffffff) * (to - from);
  };
}

const times = <Item,>(count: number, make: (index: number) => Item) =>
  Array.from({ length: count }, (_, i) => make(i));

const WIDTH = 640;
const HEIGHT = 1080;

function ridge(dice: ReturnType<typeof createDice>, top: number, rough: number) {
  // Seventeen points 40 apart run from 0 to 640, the full WIDTH; a wider picture needs more of
  // them.
  const points = times(17, step => `${step * 40} ${(top + dice(-rough, rough)).toFixed(0)}`);
  // From the bottom left over the points to the bottom right and closed, so the fill covers all
  // below the line and hides ridges drawn before.
  return `M0 ${HEIGHT}L${points.join('L')}L${WIDTH} ${HEIGHT}z`;
}

/** A snowy day. */
function Bright() {
  // Made anew in each render; dice kept outside would roll on and change the picture.
  const dice = createDice(7);
  return (
    <>
      <linearGradient id="sky" x2="0" y2="1">
        <stop offset="0" stopColor="#9fd8ff" />
        <stop offset="0.5" stopColor="#f3fbff" />
        <stop offset="1" stopColor="#ffffff" />
      </linearGradient>
      <path d="M0 0h640v1080H0z" fill="url(#sky)" />
      <circle cx="500" cy="170" r="70" fill="#fff7cf" />
      <path d={ridge(dice, 430, 90)} fill="#cfe6f5" />
      <path d={ridge(dice, 560, 60)} fill="#e6f3fb" />
      <path d={ridge(dice, 720, 30)} fill="#ffffff" />
      {times(9, tree => {
        // The tip's x, with the foot reaching 38 to either side.
        const x = dice(10, 620);
        const y = dice(700, 1000);
        return <path key={tree} d={`M${x} ${y - 110}l38 110h-76z`} fill="#8fc1a9" />;
      })}
    </>
  );
}

/** A cave with a lamp. */
function Dark() {
  const dice = createDice(21);
  return (
    <>
      <radialGradient id="lamp" cx="0.7" cy="0.35" r="0.8">
        <stop offset="0" stopColor="#3a2b4d" />
        <stop offset="0.4" stopColor="#171426" />
        <stop offset="1" stopColor="#07070d" />
      </radialGradient>
      <path d="M0 0h640v1080H0z" fill="url(#lamp)" />
      <path d={ridge(dice, 640, 120)} fill="#0e0d18" />
      <path d={ridge(dice, 860, 60)} fill="#050509" />
      {times(26, spark => (
        <circle
          key={spark}
          cx={dice(0, 640)}
          cy={dice(80, 900)}
          r={dice(1, 3)}
          fill="#ffbf6b"
          opacity={dice(0.2, 0.8)}
        />
      ))}
    </>
  );
}

/** A fight in a jungle of leaves, shots and numbers. */
function Busy() {
  const dice = createDice(3);
  const leaves = ['#1f6b3a', '#2f9e55', '#a8d94a', '#0f3d2a', '#e8f58a', '#c2571a', '#f0b23c'];
  return (
    <>
      <path d="M0 0h640v1080H0z" fill="#246b43" />
      {times(520, leaf => {
        // Rolled left to right; starting at -20 lets leaves hang over the left and top edges.
        const [x, y, size] = [dice(-20, 640), dice(-20, 1080), dice(14, 70)];
        return (
          <path
            key={leaf}
            d={`M${x} ${y}q${size} ${-size / 2} ${size * 1.4} 0q${-size / 2} ${size / 2} ${-size * 1.4} 0`}
            fill={leaves[leaf % leaves.length]}
            transform={`rotate(${dice(0, 360)} ${x} ${y})`}
          />
        );
      })}
      {times(22, shot => {
        const [x, y] = [dice(0, 600), dice(100, 1000)];
        return (
          <g key={shot}>
            <circle cx={x} cy={y} r={dice(6, 26)} fill="#fff2b0" />
            <path d={`M${x} ${y}l${dice(60, 160)} ${dice(-60, 60)}`} stroke="#ff5a36" strokeWidth="7" />
            <text x={x} y={y - 20} fill="#fff" fontSize="34" fontWeight="900">
              {Math.round(dice(10, 990))}
            </text>
          </g>
        );
      })}
    </>
  );
}

const SCENES = { bright: Bright, dark: Dark, busy: Busy };
export type SceneName = keyof typeof SCENES;
/**
 * Keys come in the order written above, which decides the scene that each chat style gets.
 */
export const SCENE_NAMES = Object.keys(SCENES) as SceneName[];

export function Scene({ name }: { name: SceneName }) {
  const Picture = SCENES[name];
  // "slice" fills the box and crops the rest: in 384 by 360 the scale is 0.6, the picture 648
  // high, and 144 go at top and bottom.
  return (
    <svg
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      preserveAspectRatio="xMidYMid slice"
      style={{ position: 'absolute', inset: 0, width: '100%', height: '100%' }}
      aria-hidden="true"
    >
      <Picture />
    </svg>
  );
}
