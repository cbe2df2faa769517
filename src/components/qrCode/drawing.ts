import qrcode from 'qrcode-generator';

/** Longer texts need many modules already: they get by with less to spare. */
const LONG = 120;
/** Around the code, in modules: without it a camera doesn't find its edges. */
const MARGIN = 4;
const EYE = 7;

const DOT = 0.94;
const CORNER = 0.22;
const STRAIGHT = DOT - 2 * CORNER;

// Its own takes the last eight bits of each character.
qrcode.stringToBytes = text => [...new TextEncoder().encode(text)];

export interface QrDrawing {
  /** Width and height, in modules. */
  side: number;
  /** All dots in one path. */
  dots: string;
  /** The upper left corners of the three marks that a camera looks for. */
  eyes: readonly (readonly [number, number])[];
  /** The square in the middle that is left free. */
  hole: { at: number; side: number };
}

/** An odd number of modules, so that it stands in the middle of one. */
export function holeSide(modules: number, isLong: boolean) {
  const side = Math.round(modules * (isLong ? 0.18 : 0.22));
  return side % 2 === 0 ? side + 1 : side;
}

function dotAt(column: number, row: number) {
  const inset = (1 - DOT) / 2;
  const arc = (x: number, y: number) => `a${CORNER} ${CORNER} 0 0 1 ${x} ${y}`;
  return [
    `M${(column + MARGIN + inset + CORNER).toFixed(2)} ${(row + MARGIN + inset).toFixed(2)}`,
    `h${STRAIGHT}${arc(CORNER, CORNER)}`,
    `v${STRAIGHT}${arc(-CORNER, CORNER)}`,
    `h${-STRAIGHT}${arc(-CORNER, -CORNER)}`,
    `v${-STRAIGHT}${arc(CORNER, -CORNER)}z`,
  ].join('');
}

/** What a text looks like as a QR code whose middle holds a mark. */
export function drawQr(text: string): QrDrawing {
  const isLong = text.length > LONG;
  const code = qrcode(0, isLong ? 'Q' : 'H');
  code.addData(text);
  code.make();
  const modules = code.getModuleCount();
  const hole = holeSide(modules, isLong);
  const start = (modules - hole) / 2;
  const far = modules - EYE;

  const isFree = (row: number, column: number) =>
    (row < EYE && (column < EYE || column >= far)) ||
    (row >= far && column < EYE) ||
    (row >= start && row < start + hole && column >= start && column < start + hole);
  let dots = '';
  for (let row = 0; row < modules; row++) {
    for (let column = 0; column < modules; column++) {
      if (code.isDark(row, column) && !isFree(row, column)) dots += dotAt(column, row);
    }
  }
  return {
    side: modules + 2 * MARGIN,
    dots,
    eyes: [
      [MARGIN, MARGIN],
      [far + MARGIN, MARGIN],
      [MARGIN, far + MARGIN],
    ],
    hole: { at: start + MARGIN, side: hole },
  };
}
