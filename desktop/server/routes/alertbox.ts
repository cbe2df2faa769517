/*
 * Stores, serves, lists and deletes alert videos, and has alert texts spoken. Uploads arrive as
 * raw bytes and go to `alertMedia`; whether a video may be deleted depends on the alert box
 * settings at that moment. A speech request passes its checks in a fixed order (text, test mode,
 * repeated key, state of the speech engine) before anything is spoken.
 */
import { rmSync } from 'node:fs';
import express, { type Express } from 'express';
import { verbatim } from '#shared/msg.ts';
import { clamp, cut, toNumber, toText } from '#shared/settings/rules.ts';
import type { AlertSpeech } from '../../features/widgets/alertSpeech.ts';
import { guard } from '../../lib/guard.ts';
import { type AlertMedia, alertVideos } from '../../media/index.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

const LONGEST_DELAY_MS = 10_000;
/** A video's name stands for its contents. */
const YEAR_MS = 365 * 24 * 60 * 60 * 1000;

/** The body is the video itself, whatever its sender calls it. */
export const ALERT_VIDEO_BODIES = {
  '/api/alert-media': express.raw({ limit: alertVideos.MAX_BYTES, type: () => true }),
};

interface Deps extends Pick<Ground, 'store' | 'productionMode'> {
  alertMedia: AlertMedia;
  speech: AlertSpeech;
}

export function mountAlertBoxRoutes(route: Route, app: Express, deps: Deps) {
  const { store, productionMode, alertMedia, speech } = deps;
  // Reads the settings anew on each call, so a change to the alerts counts from the next request
  // on.
  const inUse = () => alertVideos.referenced(store.settings.alertBoxOverlay);

  app.get('/alert-media/:name', (req, res) => {
    const file = alertMedia.resolve(req.params.name);
    if (!file) return void res.status(404).type('text').send(verbatim('No such alert video.'));
    // On Linux the user data folder lies in a hidden one.
    res.sendFile(file, { maxAge: YEAR_MS, immutable: true, dotfiles: 'allow' });
  });

  route('GET /api/alert-media', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    const used = inUse();
    const files = alertMedia.list().map(file => ({ ...file, inUse: used.has(file.name) }));
    return { ok: true, maxBytes: alertVideos.MAX_BYTES, files };
  });
  route('POST /api/alert-media', async ({ req }) => {
    // Without a raw body `save` gets an empty buffer, so it can count on a Buffer and its own
    // refusal becomes the 400.
    const saved = await alertMedia.save(Buffer.isBuffer(req.body) ? req.body : Buffer.alloc(0));
    if (!saved.ok) return reply(400, { error: saved.error });
    guard('alert-media', 'clean-up', () => alertMedia.cleanup(store.settings.alertBoxOverlay));
    return saved;
  });
  route('DELETE /api/alert-media/:name', ({ params: { name } }) => {
    const file = alertMedia.resolve(name);
    if (!file) return reply(404, { error: 'no such video' });
    // Deleting a video that an alert still names would leave that alert without its file.
    if (inUse().has(name)) return reply(409, { error: 'an alert still uses this video' });
    rmSync(file);
    return { ok: true };
  });

  route('GET /api/alertbox/tts', ({ res }) => {
    res.set('Cache-Control', 'no-store');
    return { ok: true, ...speech.state(), productionMode: productionMode() };
  });
  route('POST /api/alertbox/speak', async ({ body }) => {
    const text = toText(body.text).trim();
    if (!text) return reply(400, { error: 'nothing to say' });
    const isTest = body.test === true;
    if (isTest && productionMode()) return reply(403, { error: 'production mode enabled' });
    const key = cut(toText(body.key), 200);
    // A request without a key is not checked for repeats. This comes before the engine check, so a
    // repeat is answered with ok even while speech is unavailable.
    if (!isTest && key && !speech.isNew(key)) return { ok: true, duplicate: true as const };

    const { engine, reason } = speech.state();
    if (reason) return reply(409, { error: reason, engine });
    const alert = {
      text,
      platform: toText(body.platform).toLowerCase() || 'twitch',
      user: cut(toText(body.user), 80),
      userId: cut(toText(body.userId), 80) || undefined,
      messageId: cut(toText(body.messageId), 200) || undefined,
    };
    // 25000 becomes 10000, -5 becomes 0, and what is no number becomes 0 too.
    const delayMs = clamp(toNumber(body.delayMs) || 0, 0, LONGEST_DELAY_MS);
    // A test takes only the text: delay, user and platform play no part in it.
    const spoken = isTest ? await speech.tryOut(text) : await speech.speak(alert, delayMs);
    return spoken.ok ? { ...spoken, engine } : reply(409, { error: spoken.error, engine });
  });
}
