/*
 * Registers the addresses of TTS Monster, Speaker.bot and Talkmodachi, and leaves the talking to
 * their connectors. Settings are read through `saved()` at the time of use, so a change holds from
 * the next request on. The tests of TTS Monster and Talkmodachi ask the service first and call
 * `speak` only once it has answered well, so a refusal reaches the caller as an error. The sound
 * addresses serve what a connector has prefetched; Talkmodachi's can also load it afresh.
 */
import type { Response } from 'express';
import type { Translate } from '#shared/platforms/capabilities.ts';
import { cut, membersOf, own, toText } from '#shared/settings/rules.ts';
import { ttsEngineOf } from '#shared/speechCatalog.ts';
import type { SpeakerBotConnector } from '../../connectors/speakerbot/index.ts';
import { LONGEST, type TalkmodachiConnector, VOICE_FIELDS } from '../../connectors/talkmodachi/index.ts';
import type { TtsMonsterConnector } from '../../connectors/ttsmonster/index.ts';
import { messageOf } from '../../lib/messageOf.ts';
import type { OutsideFile } from '../../lib/outside.ts';
import type { Store } from '../../store/index.ts';
import { type Route, reply } from '../router.ts';

interface Deps {
  store: Pick<Store, 'settings'>;
  monster: TtsMonsterConnector;
  talkmodachi: TalkmodachiConnector;
  speakerBot: SpeakerBotConnector;
  t: Translate;
}

/**
 * A missing or empty text becomes the usual one, and 300 characters become 200.
 */
const testText = (text: unknown, usual: string) => cut(toText(text) || usual, 200);

/** From an address of the app's own, anything but a sound could be a page with its rights. */
function sendSound(res: Response, { body, contentType }: OutsideFile, usual: string, cache: string) {
  // A `text/html` answer from TTS Monster goes out as `audio/mpeg`, so a browser does not render
  // it.
  const type = contentType.startsWith('audio/') ? contentType : usual;
  res.set({ 'Content-Type': type, 'Cache-Control': `${cache}, max-age=300` }).send(body);
}

function mountMonster(route: Route, { store, monster, t }: Deps) {
  const saved = () => store.settings.ttsmonster;
  const needsKey = () => t('API key not configured');

  route('GET /api/ttsmonster/status', () => {
    const { apiKey, voiceId, voiceName, host } = saved();
    // Tells whether the engine is chosen, not whether it could speak; the key is reported apart,
    // and only as present or not.
    const enabled = ttsEngineOf(store.settings) === 'ttsmonster';
    return { enabled, hasApiKey: apiKey !== '', voiceId, voiceName, host };
  });

  route('GET /api/ttsmonster/voices', async () => {
    // The empty list goes along with the error, so `voices` is there in every answer.
    if (!saved().apiKey) return reply(401, { error: needsKey(), voices: [] });
    try {
      return { voices: await monster.listVoices(saved()) };
    } catch (error) {
      return reply(502, { error: messageOf(error), voices: [] });
    }
  });

  route('POST /api/ttsmonster/test', async ({ body }) => {
    const text = testText(body.text, 'Sendaro TTS Monster test');
    // The voice alone: an address from a caller would be sent the streamer's key.
    const { voiceId = saved().voiceId, filterUsernames = saved().filterUsernames } = membersOf(
      body.overrides,
    );
    // The defaults above step in for undefined alone. A caller who sends an empty `voiceId` gets
    // 'voice not selected' and not the saved voice.
    const voice = { ...saved(), voiceId: toText(voiceId), filterUsernames: Boolean(filterUsernames) };
    if (!voice.apiKey) return reply(400, { error: needsKey() });
    if (!voice.voiceId) return reply(400, { error: 'voice not selected' });
    try {
      // The result is dropped: the call is there to fail before `speak`, while the caller can
      // still be told why.
      await monster.generate(text, voice);
    } catch (error) {
      return reply(502, { ok: false, error: messageOf(error) });
    }
    monster.speak(text, voice);
    return { ok: true };
  });

  route('GET /api/tts/ttsmonster', async ({ req, res, query: { id = '' } }) => {
    try {
      // The whole address with its query is the key, so a page has to ask for exactly the one it
      // was given.
      const sound = await monster.prefetched(req.originalUrl);
      if (sound && !sound.ok) return reply(sound.status, { error: `upstream ${sound.status}` });
      // True for a sound that is missing and for one of zero bytes. A refusal by the service was
      // answered one line earlier, with its own status.
      if (!sound?.body.length) {
        return reply(410, { error: t('TTS Monster audio expired or unknown id'), id });
      }
      sendSound(res, sound, 'audio/mpeg', 'private');
    } catch (error) {
      return reply(502, { error: messageOf(error) });
    }
  });
}

function mountSpeakerBot(route: Route, { store, speakerBot, t }: Deps) {
  const saved = () => store.settings.speakerBot;

  route('GET /api/speakerbot/status', () => ({
    enabled: saved().enabled,
    connected: speakerBot.isConnected(),
    error: speakerBot.failureReason(),
    voiceCount: speakerBot.getVoices().length,
  }));

  route('GET /api/speakerbot/voices', async () => {
    const connected = speakerBot.isConnected();
    // Without a connection the voices the connector already holds are given, and `connected` tells
    // the two cases apart.
    return { voices: connected ? await speakerBot.refreshVoices() : speakerBot.getVoices(), connected };
  });

  route('POST /api/speakerbot/test', async ({ body }) => {
    if (!speakerBot.isConnected()) return reply(503, { error: t('Speaker.bot not connected') });
    const text = testText(body.text, 'Sendaro Speaker.bot test');
    const voice = toText(body.voice) || saved().voice;
    return { ok: true, reply: await speakerBot.speakAndWait(text, { voice }) };
  });
}

/** What a caller may choose: with an address of theirs, the app would look around the streamer's network. */
const voiceOf = (asked: unknown) =>
  Object.fromEntries(
    VOICE_FIELDS.map(field => [field, own(asked, field)]).filter(([, value]) => value !== undefined),
  );

/**
 * Without a status text the trim leaves "upstream 429" with no blank at the end.
 */
const refusal = ({ status, statusText, body }: OutsideFile) => ({
  error: `upstream ${status} ${statusText}`.trim(),
  body: cut(String(body), 500),
});
const unreached = (error: unknown) => ({ error: `fetch failed: ${messageOf(error)}` });

function mountTalkmodachi(route: Route, { store, talkmodachi }: Deps) {
  const saved = () => store.settings.talkmodachi;

  route('GET /api/tts/talkmodachi', async ({ req, res, query }) => {
    const text = cut(query.text ?? '', LONGEST);
    if (!text) return reply(400, { error: 'missing text' });
    // `voiceOf` leaves out undefined fields, since in this spread they would overwrite saved
    // values. From a pitch of 150 and a `url` only the pitch comes through.
    const src = talkmodachi.buildSrc(text, { ...saved(), ...voiceOf(query) });
    try {
      // `load` is called only if nothing was prefetched for this address. A prefetched refusal is
      // passed on below and not tried again.
      const sound = await (talkmodachi.prefetched(req.originalUrl) ?? talkmodachi.load(src));
      if (!sound.ok) return reply(sound.status, { ...refusal(sound), src });
      sendSound(res, sound, 'audio/wav', 'public');
    } catch (error) {
      return reply(502, { ...unreached(error), src });
    }
  });

  route('POST /api/talkmodachi/test', async ({ body }) => {
    const text = testText(body.text, 'Sendaro Talkmodachi test');
    const voice = { ...saved(), ...voiceOf(body.overrides) };
    const upstreamSrc = talkmodachi.buildSrc(text, voice);
    try {
      const probe = await talkmodachi.load(upstreamSrc);
      if (!probe.ok) return reply(probe.status, { ok: false, ...refusal(probe), upstreamSrc });
    } catch (error) {
      return reply(502, { ok: false, ...unreached(error), upstreamSrc });
    }
    talkmodachi.speak(text, voice);
    // `src` is the app's own clip address and `upstreamSrc` the one the service was asked at, both
    // made from the same text and voice.
    return { ok: true, src: talkmodachi.clipSrc(text, voice), upstreamSrc };
  });
}

/** Speech services and programs beside the app's own speech: their state, a test of each, and their sounds. */
export function mountSpeechServiceRoutes(route: Route, deps: Deps) {
  mountMonster(route, deps);
  mountSpeakerBot(route, deps);
  mountTalkmodachi(route, deps);
}
