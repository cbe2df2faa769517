import { join } from 'node:path';
import { answerEdge } from './speech/edge.ts';
import { answerOnline } from './speech/online.ts';
import { answerOutside } from './speech/outside.ts';
import { createSpoken } from './speech/state.ts';
import { startStandIn } from './standIn.ts';

/** What a build is given that may use Edge's voices. */
export const EDGE_ACCESS_MODULE = join(import.meta.dirname, 'speech/edgeAccess.ts');

/** Every speech service that the app can ask. All of them hum. */
export async function startSpeech() {
  const server = await startStandIn();
  const { spoken, speak } = createSpoken();
  const edge = answerEdge(server, speak);

  return {
    ...server,
    services: { ...answerOnline(server, speak), ...answerOutside(server, speak), ...edge.services },
    hint: `Speech: every key is "key", Polly's secret is "secret". For Edge's voices, config.local.json needs ${JSON.stringify({ EDGE_ACCESS_MODULE })}`,
    spoken,
    edge: edge.state,
  };
}
export type SpeechServices = Awaited<ReturnType<typeof startSpeech>>;
