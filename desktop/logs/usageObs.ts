/*
 * Describes an OBS setup in short lines for usage reports. snapshot puts its questions to OBS one
 * after another, takes a refused one as null, and hands the answers to small wording functions.
 * These read untyped data through own and toText and return an empty part for what is missing;
 * join drops such parts, and snapshot drops a piece with no text left. featuresOn words the app's
 * own settings in the same way, without asking OBS.
 */
import { isList, isObject, own, toText } from '#shared/settings/rules.ts';
import { SITE_HOST } from '#shared/site.ts';

/** The connection to OBS. Both reject when OBS doesn't answer or refuses. */
export interface Obs {
  request(type: string, data?: object): Promise<unknown>;
  vendorRequest(vendor: string, type: string, data?: object): Promise<unknown>;
}

export interface ObsPiece {
  label: string;
  detail: string;
}

/**
 * Each page costs a request of its own, awaited in turn, so this bounds how long a snapshot can
 * take.
 */
const MAX_PAGES_READ = 40;

/**
 * Keyed by the input kind without its version, as kindOf returns it. A kind that is not listed is
 * shown under its raw name.
 */
const KIND_WORDS = new Map<string, readonly [one: string, many: string]>([
  ['browser_source', ['web page', 'web pages']],
  ['game_capture', ['game capture', 'game captures']],
  ['window_capture', ['window capture', 'window captures']],
  ['monitor_capture', ['display capture', 'display captures']],
  ['screen_capture', ['display capture', 'display captures']],
  ['dshow_input', ['camera/capture card', 'cameras/capture cards']],
  ['av_capture_input', ['camera', 'cameras']],
  ['wasapi_input_capture', ['mic', 'mics']],
  ['wasapi_output_capture', ['desktop audio', 'desktop audios']],
  ['wasapi_process_output_capture', ['app audio', 'app audios']],
  ['image_source', ['image', 'images']],
  ['slideshow', ['slideshow', 'slideshows']],
  ['ffmpeg_source', ['media file', 'media files']],
  ['vlc_source', ['VLC playlist', 'VLC playlists']],
  ['text_gdiplus', ['text', 'texts']],
  ['text_ft2_source', ['text', 'texts']],
  ['color_source', ['colour block', 'colour blocks']],
  ['ndi_source', ['NDI source', 'NDI sources']],
  ['spectralizer', ['audio visualiser', 'audio visualisers']],
]);

const count = (n: number, one: string, many = `${one}s`) => `${n} ${n === 1 ? one : many}`;
const join = (...parts: (string | false | null | undefined)[]) => parts.filter(Boolean).join(' · ');

/**
 * The map keeps the order of first appearance: chat, wheel, chat gives chat 2, then wheel 1.
 */
function tally(names: Iterable<string>) {
  const counts = new Map<string, number>();
  for (const name of names) counts.set(name, (counts.get(name) ?? 0) + 1);
  return [...counts];
}

/**
 * "text_gdiplus_v3" becomes "text_gdiplus", so the versions of a kind are counted together.
 */
const kindOf = (input: unknown) => toText(own(input, 'inputKind')).replace(/_v\d+$/, '');

/** "3 web pages, 1 game capture", the most common first. */
const kindsLine = (inputs: unknown[]) =>
  tally(inputs.map(kindOf))
    .sort(([, a], [, b]) => b - a)
    .map(([kind, n]) => count(n, ...(KIND_WORDS.get(kind) ?? ([kind, kind] as const))))
    .join(', ');

/**
 * The scheme may be missing. The slash at the end keeps out hosts that merely begin alike, such as
 * "localhost.example/".
 */
const THIS_PC = /^(?:https?:\/\/)?(?:127\.0\.0\.1|localhost|\[::1\])(?::\d+)?\//i;

/** The app's overlay that an address shows, or null for any other page. */
function overlayOf(address: string): string | null {
  if (!THIS_PC.test(address) && !address.toLowerCase().includes(SITE_HOST)) return null;
  // Without a scheme, "localhost:14563/?view=chat" would parse with "localhost:" as its scheme and
  // the port as part of the path.
  const whole = /^[a-z]+:\/\//i.test(address) ? address : `http://${address}`;
  if (!URL.canParse(whole)) return 'overlay';
  const { searchParams: query, pathname } = new URL(whole);
  const asked = query.get('view') || query.get('obs') || query.get('overlay') || '';
  // The query can hold any text, so just a short run of word characters and hyphens gets into the
  // report.
  const name = asked.replace(/[^\w-]/g, '').slice(0, 30);
  const last = pathname.split('/').filter(Boolean).at(-1) ?? '';
  // The end of the path serves when the query names nothing: "/o/wheel" gives "wheel". A bare
  // number or a long part could be an id, so it becomes "overlay".
  return name || (/^[\w-]{1,30}$/.test(last) && !/^\d+$/.test(last) ? last : 'overlay');
}

/** Where OBS's Stream button sends, without the address or the key. */
function serviceWords(answer: unknown): string {
  const type = toText(own(answer, 'streamServiceType'));
  const settings = own(answer, 'streamServiceSettings');
  const server = toText(own(settings, 'server'));
  // The host must be followed by a port, a slash or the end, so a longer host name that starts
  // with "localhost" does not match.
  const place = /^\w+:\/\/(?:127\.\d+\.\d+\.\d+|localhost|\[::1\])(?::\d+)?(?:\/|$)/i.test(server)
    ? 'the Sendaro app on this PC'
    : /sendaro/i.test(server)
      ? 'Sendaro Cloud'
      : '';
  // False for the other service types, which then reach the last return. A listed service without
  // a name still gets words.
  const service =
    type === 'rtmp_common' && (toText(own(settings, 'service')).slice(0, 40) || 'a listed service');
  // OBS keeps its service while it sends here.
  if (service) return place ? `${service}: ${place}` : service;
  return `${type === 'whip_custom' ? 'WHIP' : 'custom'}: ${place || 'a custom server'}`;
}

function program(version: unknown, video: unknown) {
  // An absent value gives an empty text, so its name is dropped along with it.
  const known = (name: string, value: unknown) => toText(value) && `${name}${toText(value)}`;
  const size = (name: string) => `${own(video, `${name}Width`)}x${own(video, `${name}Height`)}`;
  const rate = Number(own(video, 'fpsNumerator')) / Number(own(video, 'fpsDenominator'));
  // A missing number or a zero denominator gives no finite rate; 0 then leaves out the "at … fps".
  // Otherwise two decimals are kept: 60000 / 1001 gives 59.94.
  const fps = Number.isFinite(rate) ? Math.round(rate * 100) / 100 : 0;
  return join(
    known('OBS ', own(version, 'obsVersion')),
    known('websocket ', own(version, 'obsWebSocketVersion')),
    toText(own(version, 'platformDescription')).slice(0, 40),
    Boolean(own(video, 'baseWidth')) && `canvas ${size('base')}`,
    Boolean(own(video, 'baseWidth')) && `output ${size('output')}${fps ? ` at ${fps} fps` : ''}`,
  );
}

/**
 * Called when the vendor request has succeeded, which by itself shows that the plugin is there.
 */
function plugin(state: unknown) {
  const ready = Boolean(own(state, 'ready'));
  const scenes = own(state, 'scenes');
  return join(
    'Sendaro plugin installed',
    ready ? `vertical canvas ${own(state, 'width')}x${own(state, 'height')}` : 'vertical canvas not set up',
    ready && count(isList(scenes) ? scenes.length : 0, 'vertical scene'),
    Boolean(own(state, 'followMain')) && 'follows main scenes',
  );
}

/** What the streamer's OBS is set up with, by kinds and counts: never a name, a key or an address. */
export async function snapshot(obs: Obs): Promise<ObsPiece[]> {
  // A refusal becomes null here, so it costs its own part of the report and not the whole
  // snapshot.
  const ask = (type: string, data?: object) => obs.request(type, data).catch(() => null);
  const listOf = (answer: unknown, name: string) => {
    const list = own(answer, name);
    // Null and an empty list differ: null leaves the part out, while an empty list is reported as
    // "0 scenes".
    return isList(list) ? list : null;
  };

  async function overlays(inputs: unknown[]) {
    const pages = inputs.filter(input => kindOf(input) === 'browser_source');
    if (pages.length === 0) return '';
    const ours: string[] = [];
    for (const page of pages.slice(0, MAX_PAGES_READ)) {
      const answer = await ask('GetInputSettings', { inputName: own(page, 'inputName') });
      const settings = own(answer, 'inputSettings');
      // A page that shows a local file may still carry a url, which says nothing about what it
      // shows.
      const overlay = own(settings, 'is_local_file') ? null : overlayOf(toText(own(settings, 'url')));
      if (overlay) ours.push(overlay);
    }
    const names = tally(ours).map(([name, n]) => (n > 1 ? `${name} x${n}` : name));
    // Counts whatever was not recognised as an overlay, including pages whose settings were
    // refused and those beyond MAX_PAGES_READ.
    const others = pages.length - ours.length;
    return join(
      names.length ? `Sendaro: ${names.join(', ')}` : 'no Sendaro overlays',
      others > 0 && count(others, 'other web page'),
    );
  }

  const version = await ask('GetVersion');
  const video = await ask('GetVideoSettings');
  const scenes = listOf(await ask('GetSceneList'), 'scenes');
  const inputs = listOf(await ask('GetInputList'), 'inputs');
  const pages = inputs ? await overlays(inputs) : '';
  const service = await ask('GetStreamServiceSettings');
  // A refusal that mentions the vendor means the plugin is absent. Other failures, such as a lost
  // connection, prove nothing, so they give an empty text and the piece is dropped.
  const vertical = await obs
    .vendorRequest('sendaro-vertical', 'state', {})
    .then(plugin, (error: Error) =>
      /vendor|not found/i.test(error.message) ? 'Sendaro plugin not installed' : '',
    );

  const pieces = [
    { label: 'OBS', detail: program(version, video) },
    {
      label: 'OBS sources',
      detail: join(
        scenes && count(scenes.length, 'scene'),
        inputs && count(inputs.length, 'source'),
        inputs && kindsLine(inputs),
      ),
    },
    { label: 'OBS overlays', detail: pages },
    {
      label: 'OBS stream',
      detail: isObject(service) ? `Stream button sends to ${serviceWords(service)}` : '',
    },
    { label: 'OBS plugin', detail: vertical },
  ];
  return pieces.filter(piece => piece.detail);
}

const featureName = (section: string) => {
  // The split has to come first, since the next two patterns look for whole words: "vrChatOverlay"
  // becomes "vr Chat Overlay", then "VR Chat Overlay".
  const words = section
    .replace(/([a-z\d])([A-Z])/g, '$1 $2')
    .replace(/\btts\b/i, 'TTS')
    .replace(/\bvr\b/i, 'VR');
  return words.charAt(0).toUpperCase() + words.slice(1);
};

/** "On: TTS, Chat Overlay · relay on this PC", for the moment of going live. */
export function featuresOn(settings: object): string {
  // Strictly true: a section with any other value, such as "yes", is not told as on.
  const on = Object.entries(settings)
    .filter(([, section]) => own(section, 'enabled') === true)
    .map(([name]) => featureName(name));
  const relay = own(settings, 'relay');
  const mode = toText(own(relay, 'obsMode'));
  // The relay part is always there, so the result is never empty; anything but "pc" reads as the
  // cloud.
  return join(
    on.length > 0 && `On: ${on.join(', ')}`,
    `relay ${own(relay, 'where') === 'pc' ? 'on this PC' : 'in the cloud'}${mode && ` (${mode})`}`,
  );
}
