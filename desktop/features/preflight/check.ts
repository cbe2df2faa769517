import type {
  CheckStatus,
  PreflightCheck,
  PreflightFix,
  PreflightGroup,
  PreflightReport,
} from '#shared/contract/preflight.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut } from '#shared/settings/rules.ts';

/** Pages that mend something, each with the words of its button. */
const PAGES = {
  platforms: { tab: 'connections', label: msg('Open Platforms') },
  bot: { tab: 'sendaroBotGeneral', label: msg('Open Sendaro Bot') },
  botLog: { tab: 'sendaroBotLog', label: msg("Open the bot's log") },
  engine: { tab: 'ttsEngine', label: msg('Open TTS engine') },
  voices: { tab: 'ttsVoices', label: msg('Open Voices') },
  audience: { tab: 'ttsAudience', label: msg('Open TTS') },
  sources: { tab: 'obsSources', label: msg('Open OBS Sources') },
  chatOverlay: { tab: 'obsSources', label: msg('Add chat overlay') },
  actions: { tab: 'triggers', label: msg('Open Actions') },
  obsLink: { tab: 'triggers', label: msg('Open Actions (OBS settings)'), section: 'OBS' },
  musicRequests: { tab: 'musicRequests', label: msg('Open Music requests') },
  musicSetup: { tab: 'musicSetup', label: msg('Open Music setup') },
  chatSounds: { tab: 'sounds', label: msg('Open chat sounds') },
} as const;

/** Opens it at `section`: a heading or label there, in English. */
export function openPage(name: keyof typeof PAGES, t: Translate, section?: string): PreflightFix {
  const page = PAGES[name];
  return { ...page, label: t(page.label), ...(section && { section }) };
}

/** They repeat names and refusals of outside services, which may be a whole page long. */
const MOST = { label: 200, detail: 1000 };

type More = Partial<Pick<PreflightCheck, 'detail' | 'fix' | 'id' | 'causedBy'>>;

/** Adds a check to the report. Its words are in the streamer's language already. */
export type Add = (status: CheckStatus, label: string, more?: More) => void;

export function createChecks() {
  const checks: PreflightCheck[] = [];
  const add: Add = (status, label, { detail = '', fix = null, ...links } = {}) => {
    const words = { label: cut(label, MOST.label), detail: cut(detail, MOST.detail) };
    checks.push({ status, ...words, fix, ...links });
  };
  return { checks, add };
}

export function summaryOf(groups: readonly PreflightGroup[]): PreflightReport['summary'] {
  const summary = { pass: 0, warn: 0, fail: 0, info: 0, tip: 0 };
  for (const { status } of groups.flatMap(({ checks }) => checks)) summary[status]++;
  return summary;
}
