import { useEffect, useRef, useState } from 'react';
import { isObject, isText } from '#shared/settings/rules.ts';
import { keepJson, recallJson } from '../../../services/stored.ts';
import { trackBrbTemplate } from '../../../services/usageReports.ts';
import type { ClipInUse } from '../protection/useClipInUse.ts';
import { type BrbTemplate, templateById } from './looks/index.ts';
import { BRB_DEFAULT_TITLE } from './options.ts';
import { type brbClipSize, renderBrbClip } from './render.ts';

const REMEMBERED = 'sendaro.brbTemplate';

/** A null follows the look. */
export interface BrbTemplateChoice {
  template: string;
  title: string;
  subtitle: string | null;
  handle: string;
  accent: string | null;
}

function remembered(): BrbTemplateChoice {
  const saved = recallJson(REMEMBERED);
  const { template, title, subtitle, handle, accent } = isObject(saved) ? saved : {};
  return {
    template: isText(template) ? template : '',
    title: isText(title) ? title : BRB_DEFAULT_TITLE,
    subtitle: isText(subtitle) ? subtitle : null,
    handle: isText(handle) ? handle : '',
    accent: isText(accent) ? accent : null,
  };
}

type Job = { state: 'making'; progress: number } | { state: 'failed'; error: string } | null;

/** Equal for equal choices, wherever they come from. */
const lookKey = (template: BrbTemplate, { title, subtitle, handle, accent }: BrbTemplateChoice) =>
  `look:${JSON.stringify([template.id, title, subtitle ?? template.subtitle, handle, accent ?? template.accent])}`;

/** The choices for a clip, and the clip in the making. */
export function useMaker(use: ClipInUse['use'], size: ReturnType<typeof brbClipSize>) {
  const [choice, setChoice] = useState(remembered);
  const [job, setJob] = useState<Job>(null);
  const running = useRef<AbortController>(null);
  useEffect(() => () => running.current?.abort(), []);
  const template = templateById(choice.template);
  const key = lookKey(template, choice);

  async function make() {
    const ending = new AbortController();
    running.current = ending;
    setJob({ state: 'making', progress: 0 });
    keepJson(REMEMBERED, choice);
    try {
      const file = await renderBrbClip({
        ...{ template, choices: choice, ...size, signal: ending.signal },
        onProgress: progress => setJob({ state: 'making', progress }),
      });
      setJob(null);
      trackBrbTemplate(template.name);
      await use(file, key);
    } catch (error) {
      const { name, message } = error as Error;
      setJob(name === 'AbortError' ? null : { state: 'failed', error: message || String(error) });
    }
    running.current = null;
  }

  return {
    ...{ choice, template, key, job, make },
    change: (patch: Partial<BrbTemplateChoice>) => setChoice({ ...choice, ...patch }),
    stop: () => running.current?.abort(),
  };
}
