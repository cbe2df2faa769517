import type { CSSOptions } from 'vite';

/** PostCSS comes with Vite. */
type Plugin = Extract<
  NonNullable<Exclude<CSSOptions['postcss'], string | undefined>['plugins']>[number],
  { postcssPlugin: string }
>;

const PART = String.raw`((?:[^(),]|\([^()]*\))+?)`;
const MIXTURE = new RegExp(String.raw`color-mix\(\s*in \w+,\s*${PART}\s+([\d.]+)%\s*,\s*${PART}\s*\)`, 'g');
const CANT_MIX = { name: 'supports', params: 'not (color: color-mix(in srgb, red, red))' };

/** The browser of OBS 28 to 30 can't mix colours. There, the greater part stands for the whole. */
export const plainColors: Plugin = {
  postcssPlugin: 'plain-colors',
  Declaration(declaration, { AtRule }) {
    const { value, parent } = declaration;
    const plain = value.replace(MIXTURE, (_, one, percent, other) => (percent < 50 ? other : one));
    // Steps of a movement can't depend on the browser.
    const around = parent?.parent;
    if (plain === value || (around && 'name' in around && around.name === 'keyframes')) return;
    declaration.after(new AtRule({ ...CANT_MIX, nodes: [declaration.clone({ value: plain })] }));
  },
};
