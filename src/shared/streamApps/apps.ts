/*
 * Describes the programs and phone apps that can send a stream, in the words that guides and
 * settings show for them. Both tables are plain data: other code finds an entry by its id and
 * passes its texts to the translator, so msg only marks them here. The id "other" stands for an
 * app without a name in both tables, and sentences about it are worded differently. The first
 * program is also the one that an unknown id falls back to, so OBS has to stay at the top.
 */
import { msg } from '../msg.ts';

/** A program that streams, with its own words for what the guides tell the streamer to do in it. */
export interface StreamApp {
  /**
   * The value that the simulcast's settings hold as ingestApp. An id that is renamed here is no
   * longer found, and its streamers would read instructions for OBS. With "other", texts say
   * "browser source" where they would otherwise say "OBS source".
   */
  id: string;
  /**
   * The full name. Product names stand as they are, and only "Another app" is marked for
   * translation.
   */
  name: string;
  /** As sentences name it. */
  short: string;
  /**
   * One short remark to help choose between the programs.
   */
  note: string;
  /** Its download page. */
  site: string;
  /**
   * What the streamer clicks to go live, as the program itself labels it. For XSplit it is a menu
   * path that ends in the output's name, so it only fits when the output was named Sendaro, as the
   * steps in "open" suggest.
   */
  start: string;
  /**
   * In XSplit and vMix the same control starts and stops the stream, so their texts say to use it
   * again.
   */
  stop: string;
  /** Where its encoder settings are. */
  output: string;
  /** The simulcast's server may be given as a secure address. */
  secure?: true;
  /**
   * Set for XSplit and vMix. Like the other flags here it is either true or left out, so a missing
   * one means no.
   */
  windowsOnly?: true;
  /**
   * The steps to the form for a server of one's own, its fields, and how to save it. OBS needs none of them: its tools
   * do that. Two asterisks stand around what the streamer clicks.
   */
  open?: readonly string[];
  /**
   * The label of the field for the server's address, spelled as the program shows it, so that the
   * streamer can find it: "URL" in Streamlabs, but "Stream Server" in Meld.
   */
  serverField?: string;
  /**
   * The label of the field for the stream key. It differs as well, such as "Stream Name or Key" in
   * vMix.
   */
  keyField?: string;
  /**
   * A whole sentence, not just a button's label, because saving can take more than one click: in
   * Meld the output must also be switched on, or nothing is sent.
   */
  save?: string;
  /** How to add an overlay's link. */
  browser?: string;
}

/** Texts are English: whoever shows one translates it. */
export const STREAM_APPS: readonly [StreamApp, ...StreamApp[]] = [
  {
    id: 'obs',
    name: 'OBS Studio',
    short: 'OBS',
    note: msg('Free, and the most used. Has the Sendaro tools.'),
    site: 'https://obsproject.com/download',
    start: msg('Start Streaming'),
    stop: msg('Stop Streaming'),
    output: msg('Settings → Output'),
    secure: true,
  },
  {
    id: 'streamlabs',
    name: 'Streamlabs Desktop',
    short: 'Streamlabs',
    note: msg('Free, built on OBS.'),
    site: 'https://streamlabs.com/streamlabs-live-streaming-software',
    start: msg('Go Live'),
    stop: msg('End Stream'),
    output: msg('Settings → Output'),
    open: [
      msg('Open Streamlabs and click **Settings** (the gear at the bottom left), then **Stream**.'),
      msg(
        'Click **Stream to custom ingest** at the bottom, and set **Stream Type** to **Custom Streaming Server**.',
      ),
    ],
    serverField: msg('URL'),
    keyField: msg('Stream key'),
    save: msg('Click **Done**.'),
    browser: msg('In **Sources**, click **+**, pick **Browser Source**, and paste the link into **URL**.'),
  },
  {
    id: 'meld',
    name: 'Meld Studio',
    short: 'Meld',
    note: msg('Free, for Windows and Mac.'),
    site: 'https://meldstudio.co',
    start: msg('Go Live'),
    stop: msg('End stream [button]'),
    output: msg('Settings → General → Stream settings'),
    secure: true,
    open: [
      msg('Open Meld and go to **Settings → General → Stream settings**.'),
      msg('Click **Add output** and pick **Custom RTMP**.'),
    ],
    serverField: msg('Stream Server'),
    keyField: msg('Stream Key'),
    save: msg(
      'Save it, and make sure the output is switched **on**: Meld only streams to outputs that are on.',
    ),
    browser: msg('Add a **Browser** layer to your scene and paste the link as its address.'),
  },
  {
    id: 'xsplit',
    name: 'XSplit Broadcaster',
    short: 'XSplit',
    note: msg('Windows.'),
    site: 'https://www.xsplit.com/broadcaster',
    start: msg('Broadcast → Sendaro'),
    stop: msg('Broadcast → Sendaro (again, to stop)'),
    output: msg("the output's properties (the gear next to it under Broadcast)"),
    windowsOnly: true,
    open: [
      msg('Open XSplit and click **Broadcast** in the menu at the top.'),
      msg('Click **Set up a new output**, then **Custom RTMP**, and give it a **Name** such as Sendaro.'),
    ],
    serverField: msg('RTMP URL'),
    keyField: msg('Stream Key'),
    save: msg('Click **OK**.'),
    browser: msg('Click **Add Source → Webpage…** and paste the link.'),
  },
  {
    id: 'vmix',
    name: 'vMix',
    short: 'vMix',
    note: msg('Windows, for live production.'),
    site: 'https://www.vmix.com/software/download.aspx',
    start: msg('Stream [button]'),
    stop: msg('Stream (again, to stop)'),
    output: msg('the Quality settings in the Streaming window (the gear next to Stream)'),
    windowsOnly: true,
    open: [
      msg('In vMix, click the **gear** next to the **Stream** button at the bottom.'),
      msg('Set **Destination** to **Custom RTMP Server**.'),
    ],
    serverField: msg('URL'),
    keyField: msg('Stream Name or Key'),
    save: msg('Click **Save and Close**.'),
    browser: msg('Click **Add Input → Web Browser** and paste the link.'),
  },
  {
    id: 'prism',
    name: 'PRISM Live Studio',
    short: 'PRISM',
    note: msg('Free, built on OBS.'),
    site: 'https://prismlive.com',
    start: msg('Go Live'),
    stop: msg('End [button]'),
    output: msg('Settings → Output'),
    open: [
      msg('Open PRISM and add a channel (the **+** next to your channels).'),
      msg('Pick **Custom RTMP**.'),
    ],
    serverField: msg('Stream URL'),
    keyField: msg('Stream Key'),
    save: msg('Click **Save**.'),
    browser: msg('In **Sources**, click **+**, pick **Browser**, and paste the link into its URL.'),
  },
  {
    id: 'other',
    name: msg('Another app'),
    short: msg('your streaming app'),
    note: msg('Any app where you can paste a server and stream key.'),
    site: '',
    start: msg('Go live'),
    stop: msg('Stop streaming'),
    output: msg("your app's output (encoder) settings"),
    open: [
      msg("Open your app's stream (or output) settings."),
      msg(
        'Add a **Custom RTMP** destination. Apps also call it Custom server, Custom ingest or Custom streaming server.',
      ),
    ],
    serverField: msg('Server (or URL)'),
    keyField: msg('Stream key'),
    save: msg('Save it.'),
    browser: msg('Add a browser (web page) source and paste the link as its address.'),
  },
];

/** An app that streams from a phone, or a box in its place. */
export interface PhoneApp {
  /**
   * Compared with the phoneApp of the settings. "belabox" is also checked by name elsewhere: as a
   * box it needs no reminder to keep an app open on its camera screen. "other" exists among the
   * programs too, but the two tables are searched separately, so they don't clash.
   */
  id: string;
  /**
   * Goes into sentences as it is, without translation. That works because the one name marked for
   * translation belongs to "other", which counts as having no name there.
   */
  name: string;
  /** What it runs on. */
  where: string;
  /**
   * A short remark on what sets the app apart.
   */
  note: string;
  /** Sends over several connections at once. */
  bonding?: true;
  /**
   * Set for one app on iPhone and one on Android, so there is a first choice for either phone.
   */
  recommended?: true;
  /** One that is installed from a store. */
  store?: readonly { name: string; url: string }[];
}

/**
 * The order carries no meaning for lookups: unlike with the programs, an unknown id gets no entry
 * in its place, and the name stays empty. Sentences then say "your app". BELABOX and "other" have
 * no store, so whoever lists the links must allow for none.
 */
export const PHONE_APPS: readonly PhoneApp[] = [
  {
    id: 'moblin',
    name: 'Moblin',
    where: 'iPhone',
    note: msg('Free. One tap adds your stream, with all its settings.'),
    bonding: true,
    recommended: true,
    store: [{ name: 'App Store', url: 'https://apps.apple.com/us/app/moblin/id6466745933' }],
  },
  {
    id: 'irlpro',
    name: 'IRL Pro',
    where: 'Android',
    note: msg('Free, made for streaming on the move.'),
    bonding: true,
    recommended: true,
    store: [{ name: 'Google Play', url: 'https://play.google.com/store/apps/details?id=app.irlpro.android' }],
  },
  {
    id: 'belabox',
    name: 'BELABOX',
    where: msg('A box with your own camera'),
    note: msg('Sends over several modems at once.'),
    bonding: true,
  },
  {
    id: 'larix',
    name: 'Larix',
    where: msg('iPhone and Android'),
    note: msg('Simple, for one steady connection.'),
    store: [
      { name: 'App Store', url: 'https://apps.apple.com/us/app/larix-broadcaster/id1042474385' },
      {
        name: 'Google Play',
        url: 'https://play.google.com/store/apps/details?id=com.wmspanel.larix_broadcaster',
      },
    ],
  },
  {
    id: 'other',
    name: msg('Another app'),
    where: msg('Any phone'),
    note: msg('Any app that can stream to an SRT or SRTLA address.'),
  },
];
