/*
 * Switches the shield up or down as the step's field says, and reports what Twitch refused as a
 * failure after the log line.
 */
import type { Shield } from '../../moderation/index.ts';
import { orError, type Steps } from './step.ts';

export const createShieldSteps = (shield: Pick<Shield, 'set'>): Steps => ({
  shield_mode: orError('shield error', async ({ isOn, log, failed }) => {
    const up = isOn('enabled');
    const answer = await shield.set(up);
    log(up ? 'shield UP' : 'shield down');
    if (answer.failed.length > 0) failed(`shield: Twitch refused ${answer.failed.join(', ')}`);
  }),
});
