/*
 * Lists the app's addresses that other button boxes can call, in titled groups. The rows for
 * reading aloud and song requests come from their own features, so a change there shows up here
 * without an edit; the rest are written out in place.
 */
import { msg } from '#shared/msg.ts';
import { SONG_REQUEST_LINKS } from '../music/index.ts';
import { READ_ALOUD_LINKS } from '../speech/index.ts';

/**
 * One titled block of links, with a note where its links need a condition or a hint.
 */
interface LinkGroup {
  /**
   * Made with msg() when the module loads, so it still has to be translated where it is shown.
   */
  title: string;
  /**
   * Holds for the whole group: the note on the simulated events covers all four rows below it.
   */
  note?: string;
  /** Each with its path on the app's own server. */
  rows: readonly (readonly [label: string, path: string, method?: 'POST'])[];
}

/** What other button boxes can press. All but those marked answer to every method. */
export const LINK_GROUPS: readonly LinkGroup[] = [
  {
    title: msg('Actions engine'),
    note: msg('"Copy link" beside each of your actions copies the whole address.'),
    rows: [[msg('Fire action by ID'), '/api/actions/run/:id']],
  },
  { title: msg('TTS: chat-driven (per platform)'), rows: READ_ALOUD_LINKS },
  {
    title: msg('TTS: native engine (queue)'),
    rows: [
      [msg('Skip the currently speaking line'), '/api/native-tts/skip'],
      [msg('Stop, and drop everything waiting'), '/api/native-tts/stop'],
      [msg('Drop everything waiting'), '/api/native-tts/clear'],
    ],
  },
  {
    title: msg('Music: song requests'),
    rows: [...SONG_REQUEST_LINKS, [msg('Skip the song playing now'), '/api/music/skip', 'POST']],
  },
  {
    title: msg('Simulate events (testing)'),
    note: msg('Only while tests are unlocked.'),
    rows: [
      [msg('Fire a fake chat line'), '/api/simulate/chat'],
      [msg('Fire a random test alert'), '/api/simulate/alert'],
      [msg('Fire a YouTube Super Chat'), '/api/simulate/youtube/superchat'],
      [msg('Fire a YouTube gift sub'), '/api/simulate/youtube/gift'],
    ],
  },
];
