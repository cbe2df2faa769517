import type { LoadPage } from './onDemand.ts';

/** A window or overlay that an address names. Its feature tells of it in a `view.ts`. */
export interface View {
  /** Each is a value of `view`, and of `obs` where an OBS source may ask for the page. */
  names: readonly [string, ...string[]];
  /** Its names mean nothing in `obs`. */
  viewOnly?: true;
  load: LoadPage;
}

/** What a page's address says about it. `view` names a window or overlay; `obs` marks a source of OBS. */
export interface PageAddress {
  /** As typed; empty for the main window. */
  typedView: string;
  view: string;
  /** Null without the parameter; "1" is the chat overlay. */
  obs: string | null;
  /** Asked for by a browser source: `overlay` and `show` say it as well as `obs`. */
  isSource: boolean;
}

/** Windows of the app that have a `view` of their own. Every other one is drawn for viewers. */
const APP_VIEWS = new Set(['', 'dashboard', 'vrdashboard', 'docks', 'movewindow']);

export function readAddress(search = globalThis.location?.search ?? ''): PageAddress {
  const query = new URLSearchParams(search);
  const typedView = query.get('view') ?? '';
  return {
    typedView,
    view: typedView.toLowerCase(),
    obs: query.get('obs')?.toLowerCase() ?? null,
    isSource: ['obs', 'overlay', 'show'].some(name => query.has(name)),
  };
}

/** Whose language a page speaks: the streamer's or the viewers'. */
export const languageKind = ({ view, obs }: PageAddress): 'app' | 'overlay' =>
  obs === null && APP_VIEWS.has(view) ? 'app' : 'overlay';

/** OBS puts an object of its own into every page that it shows. */
export const isInsideObs = () => 'obsstudio' in globalThis;

export const isOverlayPage = (address = readAddress()) =>
  isInsideObs() || address.isSource || languageKind(address) === 'overlay';
