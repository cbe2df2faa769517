import { msg } from '#shared/msg.ts';
import { t } from '../../../i18n/index.ts';
import { type BrbOptions, type Context, createFrame } from './kit/index.ts';
import { BRB_TEMPLATES, type BrbTemplate } from './looks/index.ts';

export const BRB_DEFAULT_TITLE = msg('BE RIGHT BACK');

/** What the streamer chose. What is missing follows the look. */
export interface BrbChoices {
  title?: string;
  subtitle?: string | null;
  handle?: string;
  accent?: string | null;
}

const BUILT_IN = new Set([BRB_DEFAULT_TITLE, ...BRB_TEMPLATES.map(({ subtitle }) => subtitle)]);

/** Our own words speak the page's language; typed ones stay as they are. */
const said = (text: string) => (BUILT_IN.has(text) ? t(text) : text);

export const sanitizeBrbOptions = (template: BrbTemplate, choices: BrbChoices): BrbOptions => ({
  title: said(choices.title ?? BRB_DEFAULT_TITLE).slice(0, 40) || ' ',
  subtitle: said(choices.subtitle ?? template.subtitle).slice(0, 60),
  handle: (choices.handle ?? '').slice(0, 40),
  accent: /^#[0-9a-f]{6}$/i.test(choices.accent ?? '') ? choices.accent! : template.accent,
});

/** One picture of the loop, on a clean canvas. */
export function drawBrbFrame(
  context: Context,
  template: BrbTemplate,
  width: number,
  height: number,
  phase: number,
  options: BrbOptions,
) {
  context.reset();
  template.draw(createFrame(context, width, height, phase, options));
}
