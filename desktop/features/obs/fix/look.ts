import { own, toNumber, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../../connectors/obsWs/index.ts';
import { findProfile } from './profile.ts';

export const TIMEOUT_MS = 4000;

export type ObsLink = Pick<ObsWs, 'isConnected' | 'elsewhere' | 'request' | 'vendorRequest'>;

export async function profileValue(obs: ObsLink, category: string, name: string) {
  const data = { parameterCategory: category, parameterName: name };
  const answer = await obs.request('GetProfileParameter', data, TIMEOUT_MS);
  return toText(answer.parameterValue) || toText(answer.defaultParameterValue);
}

/** How OBS is set up, as far as it decides what can be changed from here. */
export async function lookAtObs(obs: ObsLink, profilesRoot: string) {
  const ask = (type: string) => obs.request(type, {}, TIMEOUT_MS).catch(() => null);
  const [profiles, mode, video, stream, record, plugin] = await Promise.all([
    ask('GetProfileList'),
    profileValue(obs, 'Output', 'Mode').catch(() => ''),
    ask('GetVideoSettings'),
    ask('GetStreamStatus'),
    ask('GetRecordStatus'),
    obs.vendorRequest('sendaro-vertical', 'state').catch(() => null),
  ]);
  const [rate, per] = ['fpsNumerator', 'fpsDenominator'].map(name => toNumber(own(video, name)) || 0);
  return {
    isAdvanced: mode.toLowerCase() === 'advanced',
    /** Its folder; empty where it can't be reached. */
    profile: obs.elsewhere()
      ? ''
      : await findProfile(profilesRoot, toText(own(profiles, 'currentProfileName'))),
    /** 0 where it isn't known. */
    fps: rate && per ? rate / per : 0,
    streaming: own(stream, 'outputActive') === true,
    recording: own(record, 'outputActive') === true,
    /** The plugin sends the stream, with a bitrate of its own. */
    pluginSends: own(own(plugin, 'output'), 'enabled') === true,
  };
}
export type ObsLook = Awaited<ReturnType<typeof lookAtObs>>;
