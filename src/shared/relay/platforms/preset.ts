/** Where the streamer finds something on the platform's own site, with a link to that page if it has a fixed one. */
export interface PlatformHelp {
  text: string;
  url?: string;
  /** What the link is called. */
  site?: string;
}

/** One platform that the relay can stream to. Texts are English: whoever shows one translates it. */
export interface PlatformPreset {
  label: string;
  /** One line under the name in the add dialog. */
  blurb: string;
  /** The group in the add dialog. */
  category: 'popular' | 'more' | 'services' | 'custom';
  /** Its default ingest address. Without one, each streamer or each stream has an address of its own. */
  server?: string;
  /** Where the platform shows the address. */
  serverHint?: string;
  /** It takes SRT alone. */
  srtOnly?: true;
  /** It shows its address without the application path. */
  needsAppPath?: true;
  /** An address alone can be enough. */
  keyOptional?: true;
  /** Every stream gets a new key. */
  keyPerSession?: true;
  /** Where the platform shows the key. */
  keyHelp?: PlatformHelp;
  /** Viewers see the stream only once something is pressed on the platform's own site. */
  goLiveHelp?: PlatformHelp;
  /** Who may go live from streaming software at all. */
  eligibility?: string;
  /** Above it, in kbps, the platform refuses the stream or its viewers wait. Most take whatever comes. */
  mostKbps?: number;
  /** The picture that it expects is upright. */
  vertical?: true;
  /** The lettered mark of a platform without a logo: its ground, its letters' colour, its letters. */
  color: string;
  ink?: string;
  mark?: string;
}
