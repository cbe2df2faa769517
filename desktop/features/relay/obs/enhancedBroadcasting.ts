import { itemsOf, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';

const PARAMETER = { parameterCategory: 'Stream1', parameterName: 'EnableMultitrackVideo' };
/** A profile can't be changed beside them. */
const OTHER_OUTPUTS = ['GetRecordStatus', 'GetReplayBufferStatus', 'GetVirtualCamStatus'];

/**
 * Twitch's Enhanced Broadcasting. Its tick in OBS counts for every other server too, and OBS then doesn't start the
 * stream (30.2 to 32.1), or asks at each start (32.2).
 */
export function createEnhancedBroadcasting(obs: Pick<ObsWs, 'request'>) {
  const isRunning = async (type: string) =>
    (await obs.request(type).catch(() => null))?.outputActive === true;

  /** A running OBS reads the tick only when it opens a profile. False where it can't be had to. */
  async function reopen(profileName: string) {
    const { profiles } = await obs.request('GetProfileList');
    const other = itemsOf(profiles)
      .map(toText)
      .find(name => name && name !== profileName);
    if (!other || !profileName) return false;
    for (const type of OTHER_OUTPUTS) if (await isRunning(type)) return false;
    const back = () => obs.request('SetCurrentProfile', { profileName });
    try {
      await obs.request('SetCurrentProfile', { profileName: other });
    } finally {
      // The streamer must never be left with another profile.
      await back().catch(back);
    }
    return true;
  }

  return {
    /** An older OBS knows nothing of it. */
    isOn: async () =>
      toText((await obs.request('GetProfileParameter', PARAMETER).catch(() => null))?.parameterValue) ===
      'true',
    /** Answers whether OBS heeds it already, or only once it was closed. */
    async turn(isOn: boolean, profileName: string) {
      await obs.request('SetProfileParameter', { ...PARAMETER, parameterValue: String(isOn) });
      return reopen(profileName);
    },
  };
}
