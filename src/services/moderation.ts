import type { ShownMessage } from '#shared/contract/hub.ts';
import { type ModerationButton, moderationRequest } from '#shared/moderation.ts';
import { t } from '../i18n/index.ts';
import { apiRequest } from './api.ts';

/** Does what a moderation button says. Answers why it failed; nothing when it worked. */
export async function runModerationAction(message: ShownMessage, button: ModerationButton): Promise<string> {
  try {
    await apiRequest('POST /api/mod/:action', {
      params: { action: button.action },
      body: moderationRequest(message, button),
    });
    return '';
  } catch (error) {
    return (error as Error).message || t('That moderation action failed.');
  }
}
