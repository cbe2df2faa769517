/*
 * Registers the routes behind the check before a stream: running it, showing its window, listing
 * open overlays, and the repairs a page can offer, such as opening OBS, refreshing a source,
 * correcting sound or launching a program. The check itself lives in `preflight`, and the handlers
 * pass requests to OBS, the shell or `requiredApps`. Expected failures become a status with a text
 * for the streamer, some with the raw reason in `detail`.
 */
import { clamp, isNumber, itemsOf, own, toText } from '#shared/settings/rules.ts';
import type { ObsWs } from '../../connectors/obsWs/index.ts';
import type { ObsProgram } from '../../features/obs/index.ts';
import type { Preflight, RequiredApps } from '../../features/preflight/index.ts';
import { guard } from '../../lib/guard.ts';
import { messageOf } from '../../lib/messageOf.ts';
import { type Route, reply } from '../router.ts';
import type { Ground } from '../wiring/ground.ts';

interface Deps extends Pick<Ground, 'hub' | 'shell' | 'windows' | 't'> {
  preflight: Preflight;
  requiredApps: RequiredApps;
  obs: Pick<ObsWs, 'elsewhere' | 'request' | 'retryNow' | 'refreshBrowserSource'>;
  program: Pick<ObsProgram, 'open'>;
}

/** Pages that no viewer sees. */
const FOR_THE_STREAMER = ['app', 'docks', 'dashboard'];
/**
 * Bounds one sound request: six inputs, each with an unmute and a volume, make at most twelve
 * calls to OBS.
 */
const SOUNDS_MAX = 6;
const OBS_ANSWERS_MS = 3000;
const SOUND_SETTINGS =
  process.platform === 'darwin'
    ? 'x-apple.systempreferences:com.apple.Sound-Settings.extension'
    : 'ms-settings:apps-volume';

export function mountPreflightRoutes(route: Route, deps: Deps) {
  const { preflight, requiredApps, obs, program, hub, shell, windows, t } = deps;

  // Only a literal false makes the run silent; a missing or odd value counts as audible.
  route('POST /api/preflight/run', ({ body }) => preflight.run({ audible: body.audible !== false }));
  route('GET /api/preflight/last', () => preflight.last() ?? {});
  route('POST /api/preflight/show', () => {
    // The window function may be absent, in which case the page gets a 501.
    if (!windows.showPreStreamCheck) return reply(501, { error: 'not available' });
    windows.showPreStreamCheck();
    return { ok: true };
  });
  route('GET /api/preflight/overlays', () => {
    const overlays = hub.pages.open().filter(({ kind }) => !FOR_THE_STREAMER.includes(kind));
    const clients = overlays.map(({ kind, obs, inApp, search }) => {
      // `isPreview` is added only for pages opened with `preview=1`; for others the key is missing
      // rather than false.
      const isPreview = new URLSearchParams(search).get('preview') === '1';
      return { kind, obs, inApp, ...(isPreview && { isPreview }) };
    });
    return { ok: true, clients };
  });

  route('POST /api/preflight/open-obs', async () => {
    // Comes before the attempt to open OBS, because a program started on this PC wouldn't be the
    // one the app is linked to.
    if (obs.elsewhere()) {
      const where = t('Your OBS is on another PC. Open it there, and Sendaro connects by itself.');
      return reply(409, { error: where });
    }
    try {
      await program.open();
    } catch (error) {
      const detail = messageOf(error);
      // `tray` and `not-found` are exact messages thrown by `program.open` and serve as codes
      // here. Rewording them there would send both cases to the general 500 below.
      if (detail === 'tray') {
        const where = t(
          'OBS is already open, hidden in the system tray. Click the OBS icon by the clock (bottom right) to show it.',
        );
        return reply(409, { error: where });
      }
      if (detail === 'not-found') {
        return reply(404, {
          error: t("Couldn't find OBS on this PC. Open it yourself, then run the check again."),
        });
      }
      return reply(500, { error: t("OBS didn't start. Open it yourself from the Start menu."), detail });
    }
    // Asks for a connection right after OBS was opened, without making the answer depend on its
    // result. `retryNow` is passed as a bare function, so it must work without `this`.
    guard('preflight', 'looking for OBS', obs.retryNow);
    return { ok: true };
  });

  route('POST /api/preflight/obs-refresh', async ({ body }) => {
    const source = toText(body.source);
    if (!source) return reply(400, { error: 'missing source' });
    try {
      // A failure here is answered with 502, as it comes from OBS and not from the page's request.
      await obs.refreshBrowserSource(source);
      return { ok: true };
    } catch (error) {
      return reply(502, { error: messageOf(error) });
    }
  });

  route('POST /api/preflight/obs-sound', async ({ body }) => {
    // Entries without a name vanish from the list, since OBS finds an input by its name. The
    // volume stays unchecked until it is used.
    const sounds = itemsOf(body.items).flatMap(item => {
      const inputName = toText(own(item, 'name'));
      const volume = own(item, 'volume');
      return inputName ? { inputName, unmute: own(item, 'unmute') === true, volume } : [];
    });
    if (sounds.length === 0) return reply(400, { error: 'missing items' });
    const ask = (type: string, data: object) => obs.request(type, data, OBS_ANSWERS_MS);
    try {
      // Inputs are changed one after another, and the first failure ends the loop: changes already
      // made stay, and later inputs are left alone. Entries past the sixth aren't sent.
      for (const { inputName, unmute, volume } of sounds.slice(0, SOUNDS_MAX)) {
        // Works in one direction only: without `unmute: true` the mute state stays as it is, and
        // nothing is ever muted.
        if (unmute) await ask('SetInputMute', { inputName, inputMuted: false });
        if (isNumber(volume)) {
          // The volume is a multiplier in which 1 leaves the level unchanged. A value of 1.7 is
          // sent as 1 and -0.2 as 0, so this route never amplifies an input.
          await ask('SetInputVolume', { inputName, inputVolumeMul: clamp(volume, 0, 1) });
        }
      }
      return { ok: true };
    } catch (error) {
      const what = t(
        "Couldn't change the sound in OBS. In OBS, click the speaker icon next to it in the Audio Mixer.",
      );
      return reply(502, { error: what, detail: messageOf(error) });
    }
  });

  route('POST /api/preflight/open-sound-settings', async () => {
    await shell.openExternal(SOUND_SETTINGS);
    return { ok: true };
  });
  route('POST /api/preflight/launch', async ({ body }) =>
    (await requiredApps.launch(toText(body.id)))
      ? { ok: true }
      : reply(404, { error: t('No launch path saved for that program') }),
  );
  route('GET /api/preflight/processes', async () => ({ processes: await requiredApps.running() }));
  route('GET /api/preflight/suggestions', async () => ({ suggestions: await requiredApps.suggestions() }));
}
