/*
 * Runs snapshot against a fake OBS made from a table of answers, and featuresOn against plain
 * settings objects. A request type that the table lacks rejects, as does the vendor call when it
 * is given an Error, so each test decides what OBS knows by what it lists.
 */
import { expect, test } from 'vitest';
import { featuresOn, type Obs, snapshot } from './usageObs.ts';

/** OBS as obs-websocket answers; a request it doesn't know is refused. */
const obs = (answers: Record<string, unknown>, plugin: unknown = new Error('No vendor was found')): Obs => ({
  request: async (type, data) => {
    const answer = answers[type];
    if (answer === undefined) throw new Error('OBS request timeout');
    // A function gets the request's data, which lets GetInputSettings answer differently for each
    // input.
    return typeof answer === 'function' ? answer(data) : answer;
  },
  vendorRequest: async () => {
    if (plugin instanceof Error) throw plugin;
    return plugin;
  },
});

test('what OBS is set up with is told in kinds and counts', async () => {
  // Two local chats, one of them without a scheme, a page named by the end of its path, a foreign
  // page, and a local file whose url must not count.
  const addresses: Record<string, object> = {
    Chat: { url: 'http://127.0.0.1:14563/?view=chat' },
    'My chat': { url: 'localhost:14563/?view=chat' },
    Wheel: { url: 'https://sendaro.app/o/wheel' },
    Tips: { url: 'https://tips.example/ann?key=secret' },
    Local: { is_local_file: true, url: 'http://127.0.0.1:1/' },
  };
  const pages = Object.keys(addresses).map(inputName => ({ inputName, inputKind: 'browser_source' }));
  const pieces = await snapshot(
    obs(
      {
        GetVersion: { obsVersion: '31.0.1', obsWebSocketVersion: '5.5.4', platformDescription: 'Windows 11' },
        GetVideoSettings: {
          baseWidth: 1920,
          baseHeight: 1080,
          outputWidth: 1280,
          outputHeight: 720,
          fpsNumerator: 60_000,
          fpsDenominator: 1001,
        },
        GetSceneList: { scenes: [{ sceneName: 'Ann at home' }] },
        GetInputList: { inputs: [{ inputName: 'x', inputKind: 'text_gdiplus_v3' }, ...pages] },
        GetInputSettings: ({ inputName }: { inputName: string }) => ({ inputSettings: addresses[inputName] }),
        GetStreamServiceSettings: {
          streamServiceType: 'rtmp_custom',
          streamServiceSettings: { server: 'rtmp://127.0.0.1:1935/live', key: 'secret' },
        },
      },
      { ready: true, width: 1080, height: 1920, scenes: [1, 2], followMain: true },
    ),
  );
  // 60000 / 1001 is rounded to 59.94. Of five web pages three are overlays, which leaves two
  // others. The scene name, the foreign address and the key appear nowhere.
  expect(Object.fromEntries(pieces.map(({ label, detail }) => [label, detail]))).toEqual({
    OBS: 'OBS 31.0.1 · websocket 5.5.4 · Windows 11 · canvas 1920x1080 · output 1280x720 at 59.94 fps',
    'OBS sources': '1 scene · 6 sources · 5 web pages, 1 text',
    'OBS overlays': 'Sendaro: chat x2, wheel · 2 other web pages',
    'OBS stream': 'Stream button sends to custom: the Sendaro app on this PC',
    'OBS plugin':
      'Sendaro plugin installed · vertical canvas 1080x1920 · 2 vertical scenes · follows main scenes',
  });
});

test('what OBS does not answer is left out', async () => {
  // "OBS not connected" says nothing about the plugin, so even that piece is empty and falls out.
  expect(await snapshot(obs({}, new Error('OBS not connected')))).toEqual([]);
  // An empty list is still an answer and reads "0 scenes". The default plugin error speaks of a
  // vendor, which counts as not installed.
  expect(await snapshot(obs({ GetSceneList: { scenes: [] } }))).toEqual([
    { label: 'OBS sources', detail: '0 scenes' },
    { label: 'OBS plugin', detail: 'Sendaro plugin not installed' },
  ]);
});

test('the features that are on, in words', () => {
  const settings = {
    nativeTts: { enabled: true },
    vrChatOverlay: { enabled: true },
    bot: { enabled: 'yes' },
  };
  // "yes" is not true, so the bot is not listed. Without a relay section the relay is told as in
  // the cloud.
  expect(featuresOn(settings)).toBe('On: Native TTS, VR Chat Overlay · relay in the cloud');
  expect(featuresOn({ relay: { where: 'pc', obsMode: 'plugin' } })).toBe('relay on this PC (plugin)');
});
