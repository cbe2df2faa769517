/*
 * Draws a template on a canvas, moving or as one still picture. Drawing waits for the template's
 * fonts, and any change of text, colour, size or live tears the old loop down and starts over.
 */
import { useEffect, useRef } from 'react';
import { loadTemplateFonts } from './fonts.ts';
import { BRB_LOOP_SECONDS, type BrbTemplate } from './looks/index.ts';
import { type BrbChoices, drawBrbFrame, sanitizeBrbOptions } from './options.ts';

/**
 * The point in the loop, from 0 to 1, that the still picture shows.
 */
const STILL = 0.3;

interface BrbTemplatePreviewProps {
  template: BrbTemplate;
  choices: BrbChoices;
  width: number;
  height: number;
  /** It moves; otherwise one picture stands for it. */
  live: boolean;
}

/** A look in small, as it will be drawn. */
export function BrbTemplatePreview({ template, choices, width, height, live }: BrbTemplatePreviewProps) {
  const canvas = useRef<HTMLCanvasElement>(null);
  // Taken apart for the effect's dependencies: a parent may pass a new choices object with the
  // same texts on each render, and that mustn't restart the drawing.
  const { title, subtitle, handle, accent } = choices;
  useEffect(() => {
    let frame = 0;
    // Fonts can arrive after the cleanup; without this flag they would start a loop that nothing
    // cancels.
    let isGone = false;
    const options = sanitizeBrbOptions(template, { title, subtitle, handle, accent });
    const context = canvas.current?.getContext('2d');
    function draw(phase: number) {
      if (context) drawBrbFrame(context, template, width, height, phase, options);
    }
    function run(now: number) {
      // All of them run in step.
      draw(((now / 1000) % BRB_LOOP_SECONDS) / BRB_LOOP_SECONDS);
      frame = requestAnimationFrame(run);
    }
    loadTemplateFonts(template.fonts).then(() => {
      if (isGone) return;
      if (live) frame = requestAnimationFrame(run);
      else draw(STILL);
    });
    return () => {
      isGone = true;
      cancelAnimationFrame(frame);
    };
  }, [template, title, subtitle, handle, accent, width, height, live]);
  return <canvas ref={canvas} className="brb-preview" width={width} height={height} />;
}
