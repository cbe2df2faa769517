/*
 * Builds the two steps that change a stream's title or category on the platforms an action names.
 * Both come from one factory: it resolves the targets, fills in the value, hands both to the
 * editor in a single call, and reports the answer of each platform separately. So one platform can
 * fail while another takes the change.
 */
import { cut } from '#shared/settings/rules.ts';
import type { StreamInfoEditor } from '../../streamInfo/index.ts';
import type { Step, Steps } from './step.ts';

/** Title and category on every platform that lets apps edit them. */
export function createStreamInfoSteps(editor: Pick<StreamInfoEditor, 'resolveTargets' | 'apply'>): Steps {
  const set =
    (what: 'title' | 'category'): Step =>
    async ({ fill, log, failed, skipped }) => {
      const targets = editor.resolveTargets(fill('platforms'));
      // A category is there already, whatever it is called.
      const value = fill(what, what === 'title' ? { chats: targets } : 'raw').trim();
      // Checked before the targets, so an empty value is a skip even when no platform can be
      // edited.
      if (!value) return skipped(`set ${what}: skipped (empty)`);
      if (targets.length === 0) return failed(`set ${what}: no platform can be edited right now`);
      try {
        const answers = await editor.apply({ [what]: value, targets });
        for (const [platform, answer] of Object.entries(answers)) {
          if (!answer.ok) failed(`set ${what} on ${platform} failed: ${answer.error}`);
          else if (answer.skipped) skipped(`set ${what} on ${platform}: skipped (${answer.skipped})`);
          else log(`${what} on ${platform} -> "${cut(value, 80)}"`);
          // A platform that took the change may still list names on which it failed.
          for (const { name, error } of (answer.ok && answer.also) || []) {
            failed(`set ${what} on ${platform} (${name}) failed: ${error}`);
          }
        }
      } catch (error) {
        failed(`set ${what} error: ${(error as Error).message}`);
      }
    };
  return { stream_set_title: set('title'), stream_set_category: set('category') };
}
