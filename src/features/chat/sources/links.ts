/*
 * Holds the table of addresses that a streamer can add as overlays or docks, grouped into cards
 * with a title and one or more links. It is plain data without logic: link builds each entry, and
 * the addresses with a name of their own are used both in the table and by whoever imports them.
 * Texts are only marked with msg here and not yet translated.
 */
import { msg } from '#shared/msg.ts';
import type { SourceAddress } from './Still.tsx';

export interface SourceLink {
  /** Without the server. */
  address: SourceAddress;
  /**
   * Stays the source text. The table is built once, at import, so a translation made here would
   * not follow a later change of language.
   */
  label: string;
  /**
   * Some hints hold the placeholder {app}, as the one for TTS audio does, so the place that draws
   * a hint has to fill in a name.
   */
  hint: string;
}

/**
 * Where there are two columns, Chat, Goals and games, and Text carry the left mark, while Alerts,
 * TTS and music, and Docks go without it. A new card without the mark joins the second group.
 */
export interface SourceCard {
  title: string;
  /** Its column, where there is room for two. */
  left?: true;
  /**
   * Words about the card as a whole, above what each link says for itself. Docks has one, because
   * its warning holds for whatever is added from there.
   */
  hint?: string;
  links: readonly SourceLink[];
}

/**
 * Label and hint are both plain strings, so swapping them passes the type check; the order is
 * address, label, hint.
 */
const link = (address: SourceAddress, label: string, hint: string): SourceLink => ({ address, label, hint });

/**
 * This address and the four below have names because they are exported; the table uses the same
 * constants, so a change here reaches both. Some addresses go by the key obs and others by view,
 * and the key is as much a part of the address as its value.
 */
export const CHAT_ADDRESS = '/?obs=1';
export const VR_CHAT_ADDRESS = '/?view=vrchat';
export const SPEECH_ADDRESS = '/?view=ttsaudio';
export const MUSIC_ADDRESS = '/?obs=nowplaying';
export const DOCKS_ADDRESS = '/?view=docks';

/** Every overlay and dock, in the order of the page. One that this build doesn't draw yet is left out there. */
export const SOURCE_CARDS: readonly SourceCard[] = [
  {
    title: msg('Chat'),
    left: true,
    links: [
      link(
        CHAT_ADDRESS,
        msg('Chat overlay'),
        msg('Uses your Chat Overlay settings. The one most streams need.'),
      ),
      link('/?view=emotewall', msg('Emote wall'), msg('Emotes from chat float across the screen.')),
      link(
        VR_CHAT_ADDRESS,
        msg('VR chat'),
        msg('See-through chat for XSOverlay, OVR Toolkit or any source.'),
      ),
    ],
  },
  {
    title: msg('Alerts'),
    links: [
      link(
        '/?obs=alerts',
        msg('Alerts, all in one'),
        msg('Alert box and custom scenes in one source the size of your canvas.'),
      ),
      link(
        '/?obs=alertbox',
        msg('Alert box'),
        msg('Follow, sub, gift, cheer, raid and tip alerts on their own.'),
      ),
      link('/?obs=giftalert', msg('Gift pop'), msg('A small pop for gifts; a streak folds into one card.')),
      link(
        '/?obs=customscenes',
        msg('Custom scenes'),
        msg('Scenes from Alerts, Scene Editor, on their own.'),
      ),
      link(
        '/?view=eventlist',
        msg('Event list'),
        msg('Latest supporters from every platform, newest on top.'),
      ),
      link('/?view=tiktoklikes', msg('TikTok likes'), msg('Floating hearts and avatars for each like.')),
      link('/?view=tiktokjoins', msg('TikTok joins'), msg('Viewers joining your TikTok live, as a feed.')),
    ],
  },
  {
    title: msg('Goals and games'),
    left: true,
    links: [
      link(
        '/?view=goals',
        msg('Goals'),
        msg("Every goal set to show. Each goal's own link is on the Goals page."),
      ),
      link(
        '/?view=timer',
        msg('Timers [countdown]'),
        msg("Every timer set to show. Each timer's own link is on the Timer page."),
      ),
      link('/?view=poll', msg('Polls'), msg('The running poll or prediction. Hidden when there is none.')),
      link('/?view=wheel', msg('Spin wheel'), msg('Appears for a spin, lands on the winner, fades out.')),
    ],
  },
  {
    title: msg('Text'),
    left: true,
    links: [
      link(
        '/?view=labels',
        msg('Stream labels'),
        msg('Latest follower, sub, tip and more. Single-label links are on the Labels page.'),
      ),
      link(
        '/?view=carrousel',
        msg('Carousel'),
        msg('Rotating info cards. Links for each profile are on the Carousel page.'),
      ),
    ],
  },
  {
    title: msg('TTS and music'),
    links: [
      link(
        '/?obs=tts',
        msg('TTS speaker pill'),
        msg('Tells viewers whether chat is read aloud, and whose messages.'),
      ),
      link(
        SPEECH_ADDRESS,
        msg('TTS audio'),
        msg('Plays TTS on its own audio track in {app}. Keep it visible: 1×1 pixel is enough.'),
      ),
      link(MUSIC_ADDRESS, msg('Now playing'), msg('The current song with album art and progress.')),
    ],
  },
  {
    title: msg('Docks'),
    hint: msg(
      'Widgets for your eyes only: add them as {app} docks or to a private scene, never to what viewers see.',
    ),
    links: [
      link(
        DOCKS_ADDRESS,
        msg('Full dashboard'),
        msg('Several widgets on one page. Open shows it in its own window.'),
      ),
    ],
  },
];

/** The widgets of the dashboard that can stand alone. */
export const DOCK_WIDGETS = {
  chat: msg('Dock: Chat'),
  alerts: msg('Dock: Alerts'),
  joins: msg('Dock: TT joins'),
  nowplaying: msg('Dock: Now playing'),
  connections: msg('Dock: Connections'),
};
