/*
 * Serves a voice list, a speech socket and a list of browser releases from one server. The voice
 * list and the socket's handshake share one check of token, time and version. After that, each
 * request for speech is answered with a start, pieces of sound and an end. The state decides which
 * callers pass and where the sound breaks off, and is read anew for each request.
 */
import type { WebSocket } from 'ws';
import type { Answer, StandIn } from '../standIn.ts';
import { clientToken, origin, requestToken } from './edgeAccess.ts';
import type { Speak } from './state.ts';

const VOICES = [
  ['de-DE-KatjaNeural', 'Microsoft Katja Online (Natural) - German (Germany)', 'Female'],
  ['en-US-AriaNeural', 'Microsoft Aria Online (Natural) - English (United States)', 'Female'],
  ['en-GB-RyanNeural', 'Microsoft Ryan Online (Natural) - English (United Kingdom)', 'Male'],
] as const;

/** Edge's read-aloud on its two hosts, which are two folders here. It knows its callers by their clock and version. */
export function answerEdge(server: StandIn, speak: Speak) {
  const state = {
    /** How far its clock is ahead. */
    aheadMs: 0,
    /** Older versions are turned away. */
    version: '143.0.3650.75',
    /** The newer host turns everybody away. */
    newHostClosed: false,
    /** Ends the conversation after so many messages of sound; "silent" never ends it. */
    breaks: null as number | 'silent' | null,
  };

  function refusal({
    pathname,
    searchParams,
  }: URL): { status: number; headers: Record<string, string> } | null {
    // The check and the refusal's date header use the same shifted clock, so a caller can work out
    // the gap and try again. With aheadMs at 600000 the header is ten minutes ahead.
    const now = new Date(Date.now() + state.aheadMs);
    // The parameter's name doesn't matter, so callers that name it differently pass the same
    // check.
    const isKnown = [...searchParams.values()].includes(clientToken);
    // The expected token is worked out from the time in steps of 300 seconds, so one made in the
    // step before is refused.
    const isFresh = searchParams.get('Sec-MS-GEC') === requestToken(now, clientToken);
    const isCurrent = searchParams.get('Sec-MS-GEC-Version') === `1-${state.version}`;
    // Closes the one folder and leaves /edge answering, so a caller has somewhere to fall back to.
    const isOpen = !(state.newHostClosed && pathname.startsWith('/edge-new'));
    return isKnown && isFresh && isCurrent && isOpen
      ? null
      : { status: 403, headers: { date: now.toUTCString() } };
  }

  // A wrong origin gets 401 without a date, before the token is looked at. 403 with a date is left
  // for the other refusals.
  server.onHandshake((address, headers) =>
    headers.origin === origin ? refusal(address) : { status: 401, headers: {} },
  );
  server.answer('GET /edge/consumer/speech/synthesize/readaloud/voices/list', ({ path, query }): Answer => {
    const refused = refusal(new URL(`http://stand.in${path}?${query}`));
    if (refused) return refused;
    const body = VOICES.map(([ShortName, FriendlyName, Gender]) => {
      // The first five characters are the locale: de-DE-KatjaNeural gives de-DE.
      return { ShortName, FriendlyName, Gender, Locale: ShortName.slice(0, 5) };
    });
    return { body };
  });
  server.answer('GET /edge-releases/api/products', () => {
    const release = (ProductVersion: string, Platform = 'Windows') => ({
      Platform,
      Architecture: 'x64',
      ProductVersion,
    });
    // A caller that takes the first entry, or the highest number without looking at the platform,
    // ends up with a version that the check refuses.
    const Releases = [release('99.0.1.1'), release(state.version), release('999.0.0.0', 'Linux')];
    return { body: [{ Product: 'Beta' }, { Product: 'Stable', Releases }] };
  });

  function greet(socket: WebSocket) {
    socket.on('message', message => {
      const [head = '', ssml = ''] = String(message).split('\r\n\r\n');
      if (!head.includes('Path:ssml')) return;
      const voice = /voice name='([^']*)'/.exec(ssml)?.[1] ?? '';
      const isKnown = VOICES.some(([id]) => id === voice);
      // An unknown voice isn't noted as spoken, and no sound comes between its start and its end.
      const clip = isKnown ? speak('edge', ssml, voice) : Buffer.alloc(0);
      const header = Buffer.from('X-RequestId:1\r\nContent-Type:audio/mpeg\r\nPath:audio\r\n');
      const length = Buffer.alloc(2);
      // A message of sound begins with the header's length in two bytes, the high one first, then
      // the header, then the sound.
      length.writeUInt16BE(header.length);
      // May be a fraction. subarray cuts it off the same way in both calls, so no byte is lost or
      // doubled: 5 bytes split into 2 and 3.
      const middle = clip.length / 2;
      const pieces = isKnown ? [clip.subarray(0, middle), clip.subarray(middle)] : [];
      socket.send('X-RequestId:1\r\nPath:turn.start\r\n\r\n{}');
      // The start is out and the socket stays open, so the caller's own time limit has to end the
      // wait.
      if (state.breaks === 'silent') return;
      // null sends both pieces and goes on to the end. 0 sends none and 1 the first half, and then
      // the socket closes without turn.end.
      for (const piece of pieces.slice(0, state.breaks ?? 2))
        socket.send(Buffer.concat([length, header, piece]));
      if (state.breaks !== null) return socket.close();
      socket.send('X-RequestId:1\r\nPath:turn.end\r\n\r\n{}');
    });
  }
  server.onSocket(greet);

  return {
    state,
    services: {
      edgeSpeech: `${server.socketAddress}/edge-new`,
      edgeReadAloud: `${server.address}/edge`,
      edgeReleases: `${server.address}/edge-releases`,
    },
  };
}
