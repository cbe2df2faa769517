import { LOUDSPEAKERS, type OutputFormat, USUAL_OUTPUT } from '#shared/relay/output.ts';
import { own, toNumber, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../connectors/obsWs/index.ts';

/** What OBS's stream is made of: clips and videos that take its place are made alike. */
export function createObsOutput(obs: Pick<ObsWs, 'isConnected' | 'request'>) {
  let known: OutputFormat | null = null;

  const setting = async (parameterCategory: string, parameterName: string) => {
    const answer = await obs.request('GetProfileParameter', { parameterCategory, parameterName });
    return toText(answer.parameterValue) || toText(answer.defaultParameterValue);
  };

  return {
    /** Null until OBS has told. */
    known: () => known,
    /** Asks OBS, and fails when it can't be read; what was known before stays. */
    async read() {
      if (!obs.isConnected()) return known;
      const [video, sampleRate, setup] = await Promise.all([
        obs.request('GetVideoSettings'),
        setting('Audio', 'SampleRate'),
        setting('Audio', 'ChannelSetup'),
      ]);
      const amount = (name: string) => toNumber(own(video, name)) || 0;
      const fps = amount('fpsDenominator') ? amount('fpsNumerator') / amount('fpsDenominator') : 0;
      known = {
        width: amount('outputWidth') || USUAL_OUTPUT.width,
        height: amount('outputHeight') || USUAL_OUTPUT.height,
        fps: Math.round(fps * 100) / 100 || USUAL_OUTPUT.fps,
        sampleRate: toNumber(sampleRate) || USUAL_OUTPUT.sampleRate,
        channelCount: LOUDSPEAKERS.get(setup) ?? USUAL_OUTPUT.channelCount,
      };
      return known;
    },
    /** Streams on when its line breaks. It is how OBS comes, and the streamer may have turned it off. */
    async reconnects() {
      if (!obs.isConnected()) return true;
      return (await setting('Output', 'Reconnect').catch(() => '')) !== 'false';
    },
  };
}
export type ObsOutput = ReturnType<typeof createObsOutput>;
