/*
 * Opens, sizes, moves and closes the app's extra windows on request. The work is done by the
 * functions in `windows`, any of which may be absent, so calls go through `?.` and mostly answer
 * `ok` regardless. Sizes for opening come from the request, the settings or a fixed default, in
 * that order. The routes that differ only in their function are made from the two tables.
 */
import { own, toText } from '#shared/settings/rules.ts';
import type { WindowControls, WindowSize } from '../../app/windowControls.ts';
import { type Route, reply } from '../router.ts';

interface Deps {
  windows: Partial<WindowControls>;
  /**
   * A function, so that a size saved a moment ago counts for the next window that opens.
   */
  settings: () => object;
  /** An installed copy doesn't offer the windows of unfinished features yet. */
  packaged: boolean;
  t: (text: string) => string;
}

/**
 * `as const` keeps the function names literal, which lets `windows[resize]` be typed; as plain
 * strings they couldn't index it.
 */
const RESIZE = [
  ['POST /api/vr/size', 'setVrWindowSize'],
  ['POST /api/desktopchat/size', 'setDesktopChatWindowSize'],
  ['POST /api/giftalert/size', 'setGiftAlertSize'],
] as const;

const CLOSE = [
  ['POST /api/vr/close', 'closeVrWindow'],
  ['POST /api/desktopchat/close', 'closeDesktopChatWindow'],
  ['POST /api/vrdashboard/close', 'closeVrDashboardWindow'],
  ['POST /api/giftalert/close', 'closeGiftAlertWindow'],
] as const;

/** A window function that is missing is no failure: there is no window to act on. */
export function mountWindowRoutes(route: Route, { windows, settings, packaged, t }: Deps) {
  const done = { ok: true } as const;

  /** What the request asks for, else the window's saved size, else its usual one. */
  function sizeFrom(body: WindowSize, section: string, width: number, height: number) {
    // Width and height fall back separately. For the VR chat, a body with width 500 and a saved
    // height of 800 gives 500 × 800, and without either it is 760 × 900. `??` passes over only
    // null and undefined, so a 0 is kept.
    const saved = own(settings(), section);
    return {
      width: body.width ?? own(saved, 'windowWidth') ?? width,
      height: body.height ?? own(saved, 'windowHeight') ?? height,
    };
  }

  /** Old Stream Deck keys and saved requests ask also for what isn't there yet. */
  function unlessInstalled(open: () => void) {
    if (packaged) return reply(404, { ok: false, error: t("This isn't in this version of Sendaro yet.") });
    open();
    return done;
  }

  route('POST /api/docks/open', () => {
    windows.openDocksWindow?.();
    return done;
  });
  route('POST /api/windows/page', ({ body }) => {
    windows.openAppPage?.(toText(body.tab));
    return done;
  });
  // Clicks pass through unless the body says exactly false, whereas `debug` is off unless it is
  // asked for.
  route('POST /api/vr/open', ({ body }) =>
    unlessInstalled(() =>
      windows.openVrWindow?.({
        clickThrough: body.clickThrough !== false,
        debug: Boolean(body.debug),
        ...sizeFrom(body, 'vrChatOverlay', 760, 900),
      }),
    ),
  );
  route('POST /api/desktopchat/open', ({ body }) =>
    unlessInstalled(() => windows.openDesktopChatWindow?.(sizeFrom(body, 'desktopChatOverlay', 480, 720))),
  );
  route('POST /api/vrdashboard/open', ({ body }) =>
    unlessInstalled(() => windows.openVrDashboardWindow?.(sizeFrom(body, 'vrDashboard', 380, 820))),
  );
  route('POST /api/giftalert/open', ({ body }) => {
    windows.openGiftAlertWindow?.(sizeFrom(body, 'giftAlertOverlay', 560, 220));
    return done;
  });

  // `applied` tells whether the resize took hold: it is false when the function is missing or
  // returns nothing truthy.
  for (const [key, resize] of RESIZE) {
    route(key, ({ body }) => ({
      ok: true,
      applied: Boolean(windows[resize]?.(body.width, body.height)),
    }));
  }
  // Kept out of the table because its answer is a plain `ok` without `applied`.
  route('POST /api/vrdashboard/size', ({ body }) => {
    windows.setVrDashboardSize?.(body.width, body.height);
    return done;
  });
  for (const [key, close] of CLOSE) {
    route(key, () => {
      // Looked up when the request comes, not when the route is made.
      windows[close]?.();
      return done;
    });
  }
  route('POST /api/windows/move', ({ body }) => {
    const { window, isMoving } = body;
    if (window !== 'giftAlert' && window !== 'customScenes')
      return reply(400, { ok: false, error: 'window: "giftAlert" or "customScenes"' });
    // Only the gift alert takes a size along. The empty body skips the request's part of
    // `sizeFrom`, leaving the saved size or 560 × 220.
    const size = window === 'giftAlert' ? sizeFrom({}, 'giftAlertOverlay', 560, 220) : {};
    windows.moveWindow?.(window, Boolean(isMoving), size);
    return done;
  });
  route('POST /api/vr/interactive', ({ body }) => {
    windows.setVrWindowInteractive?.(Boolean(body.interactive));
    return done;
  });
}
