import type { AppRule, AppRulesSnapshot } from '#shared/contract/appRules.ts';
import type { UpdatesSnapshot } from '#shared/contract/updates.ts';
import { isText, own } from '#shared/settings/rules.ts';
import { getLanguage } from '../../i18n/index.ts';

/** What the update card tells; "needed" asks for a newer version that isn't found yet. */
export type UpdateStep =
  'needed' | 'available' | 'downloading' | 'ready' | 'installing' | 'installFailed' | 'failed';

export interface HeldRule extends AppRule {
  /** It holds something back now, and not only after the stream. */
  now: boolean;
}

/** What rests until the app is updated. */
export const heldUpdateRules = ({ paused, waiting }: AppRulesSnapshot): HeldRule[] => [
  ...paused.map(rule => ({ ...rule, now: true })),
  ...waiting.map(rule => ({ ...rule, now: false })),
];

/** The reason of a rule in the streamer's language, as far as the service has it. */
export function ruleReason({ why }: AppRule, language: string = getLanguage()): string {
  if (isText(why)) return why;
  const names = [language, language.split('-', 1)[0]!, 'en'];
  return (names.map(name => own(why, name)).find(text => isText(text) && text !== '') as string) ?? '';
}

/** Null when there is nothing to tell. */
export function updateStateOf(
  updates: UpdatesSnapshot | null,
  { installing, installFailed }: { installing: boolean; installFailed: boolean },
): UpdateStep | null {
  if (!updates) return null;
  const { app, rules } = updates;
  if (heldUpdateRules(rules).length > 0) {
    if (app.status === 'downloading') return 'downloading';
    if (!app.version || ['checking', 'current', 'off', 'store'].includes(app.status)) return 'needed';
  }
  if (!app.version) return null;
  switch (app.status) {
    case 'ready':
      if (installFailed) return 'installFailed';
      return installing ? 'installing' : 'ready';
    case 'available':
      return 'available';
    case 'downloading':
      // One that nobody asked for comes by itself.
      return app.updateAsked ? 'downloading' : null;
    case 'error':
      return 'failed';
    default:
      return null;
  }
}
