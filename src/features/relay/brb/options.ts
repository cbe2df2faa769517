import { msg } from '#shared/msg.ts';
import { viewerWords } from '../../../i18n/index.ts';
import { type BrbOptions, type Context, createFrame } from './kit/index.ts';
import type { BrbTemplate } from './looks/index.ts';

export const BRB_DEFAULT_TITLE = msg('BE RIGHT BACK');

/** What the streamer chose. What is missing follows the look. */
export interface BrbChoices {
  title?: string | null;
  subtitle?: string | null;
  handle?: string;
  accent?: string | null;
}

/** Our own words speak the viewers' language; typed ones stay as they are. */
export const linesOf = (template: BrbTemplate, { title, subtitle }: BrbChoices) => ({
  title: title ?? viewerWords.t(BRB_DEFAULT_TITLE),
  subtitle: subtitle ?? viewerWords.t(template.subtitle),
});

export function sanitizeBrbOptions(template: BrbTemplate, choices: BrbChoices): BrbOptions {
  const { title, subtitle } = linesOf(template, choices);
  return {
    title: title.slice(0, 40) || ' ',
    subtitle: subtitle.slice(0, 60),
    handle: (choices.handle ?? '').slice(0, 40),
    accent: /^#[0-9a-f]{6}$/i.test(choices.accent ?? '') ? choices.accent! : template.accent,
  };
}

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
