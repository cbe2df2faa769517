import type { CSSOptions } from 'vite';

/** PostCSS comes with Vite, and its types by way of it. */
type Accepted = NonNullable<Exclude<CSSOptions['postcss'], string | undefined>['plugins']>[number];
type Plugin = Accepted extends infer One
  ? One extends { postcssPlugin: string }
    ? 'RuleExit' extends keyof One
      ? One
      : never
    : never
  : never;
type Handler<Name extends 'RuleExit' | 'Declaration'> = Extract<
  NonNullable<Plugin[Name]>,
  (...args: never[]) => unknown
>;
type Rule = Parameters<Handler<'RuleExit'>>[0];
type Declaration = Parameters<Handler<'Declaration'>>[0];

const PART = String.raw`((?:[^(),]|\([^()]*\))+?)`;
const MIXTURE = new RegExp(String.raw`color-mix\(\s*in \w+,\s*${PART}\s+([\d.]+)%\s*,\s*${PART}\s*\)`, 'g');
const CANT_MIX = { name: 'supports', params: 'not (color: color-mix(in srgb, red, red))' };
const CANT_MOVE = { name: 'supports', params: 'not (rotate: 1deg)' };
const CANT_HIDE_BARS = { name: 'supports', params: 'not (scrollbar-width: none)' };

/** In the order in which a browser applies them, before `transform`. */
const MOVES = ['translate', 'rotate', 'scale'] as const;

/** Steps of a movement can't depend on the browser. */
const isStep = (around: { name?: string } | undefined) => around?.name === 'keyframes';

/** Blanks inside brackets part nothing. */
const partsOf = (value: string) => value.match(/(?:[^\s()]|\((?:[^()]|\([^()]*\))*\))+/g) ?? [];

/** `rotate`, `scale` and `translate` of one rule as the one value that all browsers know. */
function transformOf(declarations: readonly Declaration[]) {
  const last = (prop: string) => declarations.findLast(one => one.prop === prop);
  const moves = MOVES.flatMap(name => {
    const value = last(name)?.value;
    return value && value !== 'none' ? [`${name}(${partsOf(value).join(', ')})`] : [];
  });
  const own = last('transform')?.value;
  return [...moves, ...(own && own !== 'none' ? [own] : [])].join(' ') || 'none';
}

/**
 * Writes for the browser of OBS 28 to 30 what it doesn't know: of a mixed colour the greater part, moves as
 * `transform`, and hidden scrollbars in its own way.
 */
export const olderObs: Plugin = {
  postcssPlugin: 'older-obs',
  Declaration(declaration, { AtRule }) {
    const { value, parent } = declaration;
    const plain = value.replace(MIXTURE, (_, one, percent, other) => (percent < 50 ? other : one));
    if (plain === value || isStep(parent?.parent as { name?: string } | undefined)) return;
    declaration.after(new AtRule({ ...CANT_MIX, nodes: [declaration.clone({ value: plain })] }));
  },
  RuleExit(rule: Rule, { AtRule, Rule }) {
    const declarations = rule.nodes.filter(node => node.type === 'decl');
    if (isStep(rule.parent as { name?: string } | undefined)) return;
    const has = (params: string) => rule.some(node => node.type === 'atrule' && node.params === params);
    const moves = declarations.filter(({ prop }) => MOVES.some(name => name === prop));
    if (moves.length > 0 && !has(CANT_MOVE.params)) {
      const transform = moves[0]!.clone({ prop: 'transform', value: transformOf(declarations) });
      rule.append(new AtRule({ ...CANT_MOVE, nodes: [transform] }));
    }
    const bars = declarations.findLast(({ prop }) => prop === 'scrollbar-width');
    if (bars?.value === 'none' && !has(CANT_HIDE_BARS.params)) {
      const hidden = bars.clone({ prop: 'display', value: 'none' });
      const bar = new Rule({ selector: '&::-webkit-scrollbar', nodes: [hidden] });
      rule.append(new AtRule({ ...CANT_HIDE_BARS, nodes: [bar] }));
    }
  },
};
