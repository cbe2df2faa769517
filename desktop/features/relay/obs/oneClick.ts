import { type Members, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { isTwitchTarget } from './target.ts';

/** OBS's stream settings, as it takes and tells them. */
export interface StreamService {
  streamServiceType: string;
  streamServiceSettings: Members;
}
type Ask = Pick<ObsWs, 'request'>;

/** As older versions called it. */
const OLDER_KEY = 'main';

/** Any other address takes no RTMP, or is first asked for a server, as with SHOWROOM and Dacast. */
const CAN_BE_CHANGED = /^(?:rtmps?:|auto|$)/i;

/** OBS adds a second sound for Twitch's recording, which neither the media server nor a clip in its place takes. */
async function hasVodTrack(obs: Ask) {
  async function read(parameterCategory: string, parameterName: string) {
    const parameter = { parameterCategory, parameterName };
    return toText((await obs.request('GetProfileParameter', parameter).catch(() => null))?.parameterValue);
  }
  const mode = (await read('Output', 'Mode')) === 'Advanced' ? 'AdvOut' : 'SimpleOutput';
  return (await read(mode, 'VodTrackEnabled')) === 'true';
}

/**
 * What makes OBS send to this server: the streamer's own service with another address, where that can be had. OBS goes
 * on to set what the service asks for; a custom server gets a keyframe every eight seconds in its simple mode.
 */
export async function pointedTo(
  server: string,
  key: string,
  own: StreamService,
  obs: Ask,
): Promise<StreamService> {
  const { streamServiceType, streamServiceSettings: known } = own;
  // An OBS that was never set up has none.
  const service = toText(known.service) || 'Twitch';
  const before = { service, server: toText(known.server) };
  return streamServiceType === 'rtmp_common' &&
    CAN_BE_CHANGED.test(before.server) &&
    !(isTwitchTarget(before) && (await hasVodTrack(obs)))
    ? { streamServiceType, streamServiceSettings: { ...known, service, server, key } }
    : customServer(server, key);
}

export const customServer = (server: string, key: string): StreamService => ({
  streamServiceType: 'rtmp_custom',
  streamServiceSettings: { server, key, use_auth: false },
});

/** Somebody has picked another server in OBS's own settings: no platform has such a key. */
export const hasOurKey = (
  { streamServiceType, streamServiceSettings: { key } }: StreamService,
  copies: readonly { ourKey: string }[],
) =>
  streamServiceType === 'rtmp_common' &&
  (key === OLDER_KEY || copies.some(({ ourKey }) => ourKey !== '' && ourKey === key));
