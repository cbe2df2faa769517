/*
 * Answers two speech services that hand out their sound differently. The first keeps a clip and
 * returns its address, from which a second request fetches the sound. The second sends the sound
 * at once and asks for no key.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { StandIn } from '../standIn.ts';
import type { Speak } from './state.ts';

/** TTS Monster, whose key is "key", and Talkmodachi. */
export function answerOutside(server: StandIn, speak: Speak) {
  const clips = new Map<string, Buffer>();

  // The two lists name their fields differently, and one entry has no id, so a reader has to cope
  // with both.
  server.answer('POST /monster/voices', ({ headers }) =>
    headers.authorization === 'key'
      ? {
          body: {
            voices: [{ voice_id: 'luna', name: 'Luna', language: 'en' }, { name: 'no id' }],
            customVoices: [{ id: 'me', title: 'Myself' }],
          },
        }
      : { status: 401, body: { error: 'Invalid API key' } },
  );
  server.answer('POST /monster/generate', ({ headers, body }) => {
    if (headers.authorization !== 'key') return { status: 401, body: { error: 'Invalid API key' } };
    // The size before the clip is added, so ids run 0, 1, 2. That holds because no clip is ever
    // removed.
    const id = String(clips.size);
    clips.set(id, speak('ttsmonster', toText(own(body, 'message')), toText(own(body, 'voice_id'))));
    return { body: { status: 200, url: `${server.address}/monster/clips/${id}` } };
  });
  server.answer('GET /monster/clips/:id', ({ params }) => ({
    body: clips.get(params.id!),
    headers: { 'content-type': 'audio/mpeg' },
  }));
  // The whole query is noted in place of the voice, so each parameter can be looked up afterwards.
  server.answer('GET /talkmodachi/tts', ({ query }) => ({
    body: speak('talkmodachi', query.get('text')!, String(query)),
    headers: { 'content-type': 'audio/wav' },
  }));

  return { ttsMonster: `${server.address}/monster`, talkmodachi: `${server.address}/talkmodachi` };
}
