/*
 * Answers the Messages endpoint: it checks the key, then leaves the reply to the shared model.
 * `state` is that model's, so a test steers the answers through it.
 */
import { createModel } from './model.ts';
import { type Answer, startStandIn } from './standIn.ts';

const refused = (status: number, message: string): Answer => ({
  status,
  body: { type: 'error', error: { type: 'api_error', message } },
});

/** Where a language model is asked with the streamer's own key, which is "key". */
export async function startAnthropic() {
  const server = await startStandIn();
  const { state, reply } = createModel();

  server.answer('POST /v1/messages', ({ headers, body }) => {
    if (headers['x-api-key'] !== 'key') return refused(401, 'invalid x-api-key');
    const message = reply(body);
    // An empty reply from the model becomes a 400, in the same error shape as the wrong key.
    return message ? { body: message } : refused(400, 'output_config: this model has no structured output');
  });

  return { ...server, state, services: { anthropic: server.address } };
}
export type Anthropic = Awaited<ReturnType<typeof startAnthropic>>;
