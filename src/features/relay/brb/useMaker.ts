import { useEffect, useState, useSyncExternalStore } from 'react';
import { isObject, isText } from '#shared/settings/rules.ts';
import { createSlices } from '../../../live/slice.ts';
import { forget, keep, keepJson, recall, recallJson } from '../../../services/stored.ts';
import { trackBrbTemplate } from '../../../services/usageReports.ts';
import type { ClipInUse } from '../protection/useClipInUse.ts';
import { type BrbTemplate, templateById } from './looks/index.ts';
import { BRB_DEFAULT_TITLE } from './options.ts';
import { type brbClipSize, renderBrbClip } from './render.ts';

const REMEMBERED = 'sendaro.brbTemplate';
const UNFINISHED = 'sendaro.brbUnfinished';

/** A null has the app's own words, or the look's colour. */
export interface BrbTemplateChoice {
  template: string;
  title: string | null;
  subtitle: string | null;
  handle: string;
  accent: string | null;
}

function remembered(): BrbTemplateChoice {
  const saved = recallJson(REMEMBERED);
  const { template, title, subtitle, handle, accent } = isObject(saved) ? saved : {};
  return {
    template: isText(template) ? template : '',
    title: isText(title) && title !== BRB_DEFAULT_TITLE ? title : null,
    subtitle: isText(subtitle) ? subtitle : null,
    handle: isText(handle) ? handle : '',
    accent: isText(accent) ? accent : null,
  };
}

type Job = { state: 'making'; progress: number } | { state: 'failed'; error: string } | null;

/** Equal for equal choices, wherever they come from. */
const lookKey = (template: BrbTemplate, { title, subtitle, handle, accent }: BrbTemplateChoice) =>
  `look:${JSON.stringify([template.id, title ?? BRB_DEFAULT_TITLE, subtitle ?? template.subtitle, handle, accent ?? template.accent])}`;

/** The clip in the making. It outlives the page that shows it. */
const { job } = createSlices({ job: null as Job });
let running: AbortController | null = null;
/** As the page has it that was open last. */
let takeClip: ClipInUse['use'];

/** Whoever reloads or closes the window gets the half-made clip all the same. After a crash it isn't tried again. */
window.addEventListener('pagehide', () => {
  if (job.now()?.state === 'making') keep(UNFINISHED, '1');
});

async function make(choice: BrbTemplateChoice, size: ReturnType<typeof brbClipSize>) {
  const template = templateById(choice.template);
  running = new AbortController();
  const { signal } = running;
  job.set({ state: 'making', progress: 0 });
  keepJson(REMEMBERED, choice);
  try {
    const file = await renderBrbClip({
      template,
      choices: choice,
      ...size,
      signal,
      onProgress: progress => job.change(() => ({ state: 'making', progress })),
    });
    job.set(null);
    trackBrbTemplate(template.name);
    await takeClip(file, lookKey(template, choice));
  } catch (error) {
    const { name, message } = error as Error;
    job.set(name === 'AbortError' ? null : { state: 'failed', error: message || String(error) });
  }
}

/** The choices for a clip, and how far it is. */
export function useMaker(use: ClipInUse['use'], size: ReturnType<typeof brbClipSize>) {
  const [choice, setChoice] = useState(remembered);
  useEffect(() => {
    takeClip = use;
  });
  // biome-ignore lint/correctness/useExhaustiveDependencies: what the last page left is taken up once.
  useEffect(() => {
    if (!recall(UNFINISHED)) return;
    forget(UNFINISHED);
    void make(choice, size);
  }, []);
  const template = templateById(choice.template);
  return {
    choice,
    template,
    key: lookKey(template, choice),
    job: useSyncExternalStore(job.subscribe, job.shown),
    make: () => make(choice, size),
    change: (patch: Partial<BrbTemplateChoice>) => setChoice({ ...choice, ...patch }),
    stop: () => running?.abort(),
  };
}
