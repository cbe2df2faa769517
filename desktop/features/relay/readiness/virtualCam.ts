/*
 * Answers the readiness list with one warning or with none. It asks OBS over its socket for the
 * virtual camera, two profile settings and the stream state, and warns only when they all point to
 * the risky start. No connection or a failed question gives an empty list.
 */
import type { Translate } from '#shared/platforms/capabilities.ts';
import { checkItem, type RelayCheckItem } from '#shared/relay/rules/index.ts';
import { toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';

/** OBS may fail to start a stream to Twitch while the virtual camera has its second canvas. */
export async function virtualCamItem(
  obs: Pick<ObsWs, 'isConnected' | 'request'>,
  t: Translate,
): Promise<RelayCheckItem[]> {
  if (!obs.isConnected()) return [];
  const parameter = async (parameterName: string) => {
    const answer = await obs.request('GetProfileParameter', { parameterCategory: 'Stream1', parameterName });
    return toText(answer.parameterValue);
  };
  try {
    // All four questions go out together. Only the stream state has its own catch, so its failure
    // counts as not streaming, while a failure of the others ends in the outer catch.
    const [camera, isEnhanced, canvas, stream] = await Promise.all([
      obs.request('GetVirtualCamStatus'),
      parameter('EnableMultitrackVideo'),
      parameter('MultitrackExtraCanvas'),
      obs.request('GetStreamStatus').catch(() => null),
    ]);
    if (!camera.outputActive || isEnhanced !== 'true' || !canvas || stream?.outputActive) return [];
  } catch {
    // An older OBS knows nothing of it.
    return [];
  }
  return [
    checkItem(
      'warn',
      'vcam',
      t('Your virtual camera is on, and Twitch Enhanced Broadcasting also uses your vertical canvas.'),
      t('Going live can fail like this. Start the stream first, then the virtual camera.'),
    ),
  ];
}
