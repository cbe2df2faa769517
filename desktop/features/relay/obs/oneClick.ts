import { type Members, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { isTwitchTarget, type ObsTarget } from './target.ts';

/** OBS's stream settings, as it takes and tells them. */
export interface StreamService {
  streamServiceType: string;
  streamServiceSettings: Members;
}
export const targetIn = ({ streamServiceSettings: { service, server } }: StreamService): ObsTarget => ({
  service: toText(service),
  server: toText(server),
});

type Ask = Pick<ObsWs, 'request'>;

/** As older versions called it. */
export const OLDER_KEY = 'main';

/** Any other address takes no RTMP, or is first asked for a server, as with SHOWROOM and Dacast. */
const CAN_BE_CHANGED = /^(?:rtmps?:|auto|$)/i;
/** OBS puts one of Facebook's own servers in place of any other. */
const KEEPS_ITS_SERVERS = /facebook/i;

/**
 * What a service asks of OBS counts for the stream. Both want a keyframe every two seconds. The first one lowers nothing,
 * and takes H.264 alone: OBS wouldn't start a stream with anything newer. The other one lowers music beyond 160 kbps.
 */
const [LENT, LENT_FOR_NEWER_VIDEO] = ['Bitmovin', 'YouTube - RTMPS'];

/** What OBS sends, as far as it decides where OBS can send it. */
export interface OutputKind {
  /** A second sound for Twitch's recording, which neither the media server nor a clip in its place takes. */
  hasVodTrack: boolean;
  /** HEVC or AV1. */
  hasNewerVideo: boolean;
}
export async function readOutputKind(obs: Ask): Promise<OutputKind> {
  async function read(parameterCategory: string, parameterName: string) {
    const parameter = { parameterCategory, parameterName };
    return toText((await obs.request('GetProfileParameter', parameter).catch(() => null))?.parameterValue);
  }
  const [mode, encoder] =
    (await read('Output', 'Mode')) === 'Advanced' ? ['AdvOut', 'Encoder'] : ['SimpleOutput', 'StreamEncoder'];
  return {
    hasVodTrack: (await read(mode, 'VodTrackEnabled')) === 'true',
    hasNewerVideo: /hevc|h265|av1/i.test(await read(mode, encoder)),
  };
}

/**
 * What makes OBS send to this server: the streamer's own service with another address, or else one that is lent. With a
 * custom server, OBS's simple mode sends a keyframe every eight seconds, and platforms begin with sound alone.
 */
export function pointedTo(
  server: string,
  key: string,
  own: StreamService,
  output: OutputKind,
): StreamService {
  const { streamServiceType, streamServiceSettings: known } = own;
  const before = targetIn(own);
  const canStay =
    streamServiceType === 'rtmp_common' &&
    before.service !== '' &&
    CAN_BE_CHANGED.test(before.server) &&
    !KEEPS_ITS_SERVERS.test(before.service) &&
    !(output.hasVodTrack && isTwitchTarget(before));
  const service = output.hasNewerVideo ? LENT_FOR_NEWER_VIDEO : LENT;
  return {
    streamServiceType: 'rtmp_common',
    streamServiceSettings: canStay ? { ...known, server, key } : { service, protocol: 'RTMP', server, key },
  };
}

export const customServer = (server: string, key: string): StreamService => ({
  streamServiceType: 'rtmp_custom',
  streamServiceSettings: { server, key, use_auth: false },
});
