/*
 * Turns the name of a page into a fix: a button that leads to a tab, and to a section of it where
 * one is given. Labels are kept untranslated in the table and translated on each call.
 */
import type { PreflightFix } from '#shared/contract/preflight.ts';
import { msg } from '#shared/msg.ts';
import type { Translate } from '#shared/platforms/capabilities.ts';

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

/**
 * The translated label must come after the spread, or the untranslated one would replace it. The
 * spread also makes a new object, so the shared table stays as it is.
 */
export function openPage(name: keyof typeof PAGES, t: Translate): PreflightFix {
  const page = PAGES[name];
  return { ...page, label: t(page.label) };
}
