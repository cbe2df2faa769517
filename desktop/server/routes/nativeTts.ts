/*
 * Connects the speech feature to HTTP: voices and trials of them, read-aloud rules tried on a
 * line, clips and their queue. A voice test answers with an id and a `src` before the sound is
 * fetched. The player then gets the audio by that id and reports "started" and "ended" with the
 * same id, which is how the queue learns where playback stands.
 */
import { msg } from '#shared/msg.ts';
import type { ReadAloudRules } from '#shared/settings/readAloud.ts';
import { cut, isObject, own, toText } from '#shared/settings/rules.ts';
import type { Speech } from '../../features/speech/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

/**
 * Kept untranslated here and put through `t` when the picker opens.
 */
const PICK_FOLDER = msg('Pick TTS audio folder');
/** How services refuse a key. */
const KEY_REFUSED = /api key|credentials|not configured/i;

/** `control` answers any method: Stream Deck keys send GET. */
export function mountNativeTtsRoutes(
  { route, control }: { route: Route; control: Route },
  { store, shell, t }: Pick<Ground, 'store' | 'shell' | 't'>,
  speech: Speech,
) {
  const { queue } = speech;

  route('GET /api/native-tts/engines', () => ({ engines: speech.engines() }));

  route('GET /api/native-tts/voices/:engine', async ({ params, query }) => {
    if (!speech.knowsEngine(params.engine)) return reply(404, { error: 'unknown engine', voices: [] });
    const refresh = query.refresh === '1' || query.refresh === 'true';
    try {
      return { voices: await speech.listVoices(params.engine, refresh) };
    } catch (error) {
      const { message } = error as Error;
      // A refused key is for the streamer to put right and gives 400; other failures of the
      // service give 502. The error may carry a mark, or its words decide: "Invalid API key"
      // matches in any case.
      const isForKey = own(error, 'needsKey') === true || KEY_REFUSED.test(message);
      return reply(isForKey ? 400 : 502, { error: message, voices: [] });
    }
  });

  route('POST /api/native-tts/test', ({ body }) => {
    const spoken = speech.testVoice(body);
    // No result at all means there is no voice to test with. A result that is not ok is a voice
    // that could not be used, and it brings its reason.
    if (!spoken) return reply(400, { error: 'no alias configured' });
    if (!spoken.ok) return reply(502, { error: spoken.reason });
    const { id, alias, src } = spoken;
    return { ok: true, id, src, alias };
  });

  route('POST /api/tts/try', ({ body }) => {
    const { tts } = store.settings;
    // A platform without saved rules is tried with those of Twitch.
    const saved = own(tts, toText(body.platform) || 'twitch') ?? own(tts, 'twitch');
    // Rules sent along win even when they are empty, so changes can be tried before they are
    // saved.
    const rules = (isObject(body.cfg) ? body.cfg : (saved ?? {})) as Partial<ReadAloudRules>;
    const cleaned = speech.spokenText(rules, cut(toText(body.text), 2000));
    return { ...cleaned, readUsername: Boolean(rules.readUsername) };
  });

  route('GET /api/native-tts/audio', async ({ query: { id = '' }, res }) => {
    if (!id) return reply(400, { error: 'missing id' });
    try {
      const sound = await speech.soundOf(id);
      // An id that is unknown or too old gives 410, and one whose clip has no bytes gives 504, so
      // the player can tell them apart.
      if (!sound) return reply(410, { error: 'expired or unknown id', id });
      if (!sound.body.length) return reply(504, { error: 'no audio body' });
      // The sound is sent on `res` itself, as it is not JSON. The browser may reuse it for 300
      // seconds, but shared caches may not keep it.
      res
        .set({ 'Content-Type': sound.contentType, 'Cache-Control': 'private, max-age=300' })
        .send(sound.body);
    } catch (error) {
      return reply(502, { error: (error as Error).message });
    }
  });

  route('GET /api/native-tts/queue', () => ({ queue: queue.snapshot() }));
  // Taken off the queue and called bare in the loop below, so these functions must work without
  // `this`.
  const moves = { skip: queue.skip, stop: queue.stop, clear: queue.clearPending };
  for (const [name, move] of Object.entries(moves)) {
    control(`POST /api/native-tts/${name as keyof typeof moves}`, () => {
      move();
      return { ok: true };
    });
  }
  route('POST /api/native-tts/remove/:id', ({ params }) => ({ ok: queue.remove(params.id) }));

  route('POST /api/native-tts/event', ({ body }) => {
    const id = toText(body.id);
    // Both events need the id, so it is checked before the type.
    if (!id) return reply(400, { error: 'missing id' });
    if (body.type === 'started') queue.markStarted(id);
    else if (body.type === 'ended') queue.markEnded(id, toText(body.reason) || 'ended');
    else return reply(400, { error: 'unknown event type' });
    return { ok: true };
  });

  route('POST /api/native-tts/reset-gate', () => {
    speech.resetGate();
    return { ok: true };
  });

  route('GET /api/native-tts/save-default-folder', () => ({ folder: speech.clipFolder }));
  route('POST /api/native-tts/pick-folder', async ({ body }) => {
    const startIn = toText(body.startIn) || speech.clipFolder;
    const picked = await shell.dialogs.pickFiles({ title: t(PICK_FOLDER), folder: true, startIn });
    // No result means that there is no picker, and an empty list means that the streamer closed it
    // without a choice.
    if (!picked)
      return reply(500, { error: t('This computer has no folder picker. Type the folder instead.') });
    return picked[0] ? { folder: picked[0] } : { canceled: true as const };
  });
}
