/*
 * Sets up five speech services on one server and returns the address of each. Four of them check a
 * key through a shared wrapper before they do anything else. A request for speech then goes to
 * `speak`, which notes it and gives the sound. The services differ in where the key stands, in
 * what they refuse and in how the sound is packed.
 */
import { own, toText } from '#shared/settings/rules.ts';
import { signAws } from '../../../desktop/lib/signAws.ts';
import type { Answer, SeenRequest, StandIn } from '../standIn.ts';
import type { Speak } from './state.ts';

const sound = (body: Buffer): Answer => ({ body, headers: { 'content-type': 'audio/mpeg' } });
const refused: Answer = { status: 401, body: { error: { code: 401, message: 'who are you?' } } };

/** The services that the app's own speech engines ask, each in a folder of its own. The streamer's key is "key". */
export function answerOnline(server: StandIn, speak: Speak) {
  // Takes the way a service reads its key, then its answer, and makes one responder of both. With
  // a wrong key the answer never runs, so nothing is noted as spoken.
  const withKey =
    (keyOf: (request: SeenRequest) => unknown, answer: (request: SeenRequest) => Answer) =>
    (request: SeenRequest) =>
      keyOf(request) === 'key' ? answer(request) : refused;

  const azure = ({ headers }: SeenRequest) => headers['ocp-apim-subscription-key'];
  server.answer(
    'GET /azure/:region/cognitiveservices/voices/list',
    withKey(azure, ({ params }) => {
      const voice = { ShortName: 'en-US-JennyNeural', Locale: 'en-US', Gender: 'Female' };
      // The region from the address comes back in the name, which shows what was asked: westeurope
      // gives "Jenny of westeurope".
      return { body: [{ ...voice, DisplayName: `Jenny of ${params.region}`, StyleList: ['cheerful'] }] };
    }),
  );
  // The voice is cut out of the SSML and has to stand in double quotes. Without a match the sound
  // still comes, with an empty voice in the notes.
  server.answer(
    'POST /azure/:region/cognitiveservices/v1',
    withKey(azure, ({ body }) =>
      sound(speak('azure', String(body), /voice name="([^"]*)"/.exec(String(body))?.[1] ?? '')),
    ),
  );

  const google = ({ query }: SeenRequest) => query.get('key');
  const wavenet = { name: 'en-GB-Wavenet-A', languageCodes: ['en-GB'], ssmlGender: 'FEMALE' };
  const chirp = { ...wavenet, name: 'en-GB-Chirp3-HD-Kore' };
  server.answer(
    'GET /google/voices',
    // Bare names stand there too, and none of them speaks.
    withKey(google, () => ({ body: { voices: [wavenet, chirp, { ...wavenet, name: 'Kore' }] } })),
  );
  // Gives the message of a refusal, or empty text when the request may pass. A bare name such as
  // "Kore" is refused before rate and pitch are looked at.
  function googleRefusal({ body }: SeenRequest) {
    const name = toText(own(own(body, 'voice'), 'name'));
    const audio = own(body, 'audioConfig');
    if (!name.includes('-')) return 'This voice requires a model name to be specified.';
    // A missing rate counts as 1, and 2 itself still passes.
    if (Number(own(audio, 'speakingRate') ?? 1) > 2) return 'speaking_rate must be between 0.25 and 2.0.';
    // What counts is that a pitch is there, not its size, so a pitch of 0 is refused too.
    const isRefused = name.includes('Chirp3') && own(audio, 'pitch') !== undefined;
    return isRefused ? 'This voice does not support pitch parameters at this time.' : '';
  }
  server.answer(
    'POST /google/text:synthesize',
    withKey(google, request => {
      const { body } = request;
      const message = googleRefusal(request);
      if (message) return { status: 400, body: { error: { code: 400, message } } };
      const clip = speak('google', JSON.stringify(body), toText(own(own(body, 'voice'), 'name')));
      // The sound is base64 text inside JSON here, while the other services in this function send
      // plain bytes.
      return { body: { audioContent: clip.toString('base64') } };
    }),
  );

  const elevenLabs = ({ headers }: SeenRequest) => headers['xi-api-key'];
  const rachel = { voice_id: 'r1', name: 'Rachel', category: 'premade', labels: { gender: 'female' } };
  server.answer(
    'GET /elevenlabs/v1/voices',
    withKey(elevenLabs, () => ({ body: { voices: [rachel] } })),
  );
  // A voice that is gone is answered before `speak` is reached, so it leaves no note.
  server.answer(
    'POST /elevenlabs/v1/text-to-speech/:voice',
    withKey(elevenLabs, ({ body, params }) =>
      params.voice === rachel.voice_id
        ? sound(speak('elevenlabs', JSON.stringify(body), params.voice))
        : { status: 404, body: { detail: { status: 'voice_not_found', message: 'The voice is gone.' } } },
    ),
  );

  /** "key" here is the id; the secret is "secret". */
  function polly({ method, path, headers, params, body }: SeenRequest) {
    // The header has the time without separators, which Date can't read. They are put back: the
    // end T030405Z becomes T03:04:05Z.
    const time = String(headers['x-amz-date']).replace(/^(.{4})(..)(..T..)(..)/, '$1-$2-$3:$4:');
    // Signs the request again with the known id and secret and compares the whole header. Method,
    // host, path, region, time and body must all agree. The body is written as JSON anew, so the
    // sender must have written it the way JSON.stringify does.
    const { Authorization } = signAws({
      method,
      body: body ? JSON.stringify(body) : '',
      service: 'polly',
      keyId: 'key',
      secret: 'secret',
      address: `http://${headers.host}${path}`,
      region: params.region!,
      now: new Date(time),
    });
    // Gives "key" on a match, as the wrapper compares with that word, and false otherwise, which
    // it refuses.
    return Authorization === headers.authorization && 'key';
  }
  const joanna = { Id: 'Joanna', LanguageCode: 'en-US', Gender: 'Female', SupportedEngines: ['neural'] };
  server.answer(
    'GET /polly/:region/v1/voices',
    withKey(polly, () => ({ body: { Voices: [joanna] } })),
  );
  // The engine is checked against the voice list's own entry, so the list and this answer can't
  // drift apart.
  server.answer(
    'POST /polly/:region/v1/speech',
    withKey(polly, ({ body }) =>
      joanna.SupportedEngines.includes(toText(own(body, 'Engine')))
        ? sound(speak('polly', JSON.stringify(body), toText(own(body, 'VoiceId'))))
        : { status: 400, body: { message: 'This voice does not support the selected engine.' } },
    ),
  );

  // Asks for no key. The text has to be there, since `speak` reads its length.
  server.answer('GET /streamelements/kappa/v2/speech', ({ query }) =>
    sound(speak('streamelements', query.get('text')!, query.get('voice')!)),
  );

  // {region} has no dollar sign and stays in the address as it is, for the caller to fill in. The
  // routes above take it as :region.
  return {
    azureSpeech: `${server.address}/azure/{region}`,
    pollySpeech: `${server.address}/polly/{region}`,
    googleSpeech: `${server.address}/google`,
    elevenLabs: `${server.address}/elevenlabs`,
    streamElementsSpeech: `${server.address}/streamelements`,
  };
}
