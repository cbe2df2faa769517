/*
 * Runs through the options for the chat overlay's look and compares what the browser computes for
 * the overlay's elements with fixed strings. Each entry of the table becomes one test: its tab is
 * opened on the settings page, folded parts are unfolded where needed, and its rows go to the
 * overlay's `tryOut`. Rows within an entry share the settings that earlier rows left behind, while
 * the studio is reset between entries. An option that conflicts with others therefore belongs in
 * an entry of its own, as with the logo, the dot and the other signs.
 */
import { afterAll, beforeAll, beforeEach, test } from 'vitest';
import { choose, color, flip, number, onNewLines, pick } from './changes.ts';
import { unfold } from './openTab.ts';
import { type Option, openStudio, type Studio, type Tour } from './studio.ts';

// Every option of how the chat overlay looks, set where the streamer sets it, and seen where OBS shows it.

let studio: Studio;

// Opening the studio once spares each entry of the table a new start; `reset` below separates them
// instead.
beforeAll(async () => {
  studio = await openStudio();
});
// The `?.` matters when opening failed and there is nothing to stop.
afterAll(() => studio?.stop());
beforeEach(() => studio.reset());

/**
 * `nth-child` counts from 1, so `row(2, '.chat-row')` gives '.row-motion:nth-child(2) .chat-row',
 * the second line of the chat. The numbers depend on the order of the chat that is sent.
 */
const row = (index: number, rest = '') => `.row-motion:nth-child(${index}) ${rest}`;
/**
 * Finds the sign in whichever of its three forms is drawn. One selector can then tell the forms
 * apart by class, and for 'Off' it shows that none of them is left.
 */
const SIGN = '.bubble :is(.bubble-mark, .bubble-corner, .bubble-bar)';
/**
 * Maps the label in the settings to the end of the class name. 'Sticky notes' is expected as
 * 'chat-row cs-look cs-sticky cs-fresh', and the whole class string has to match.
 */
const STYLES = {
  Petal: 'petal',
  Broadcast: 'broadcast',
  Clean: 'clean',
  Terminal: 'terminal',
  Neon: 'neon',
  Comic: 'comic',
  Frost: 'frost',
  'Sticky notes': 'sticky',
  Retro: 'retro',
  Aurora: 'aurora',
  Receipt: 'receipt',
  Captions: 'captions',
  Quest: 'quest',
};

/**
 * The complete computed list, with the picked font first and the fallbacks after it. It is
 * compared as one string, so adding, dropping or moving a fallback font means changing it here
 * too.
 */
const MONO =
  '"Space Mono Variable", "Space Mono", "Nunito Variable", "Plain Letters", "Noto Sans SC Variable", "Noto Sans JP Variable", "Noto Sans KR Variable", "Apple Color Emoji", "Segoe UI Emoji", "Noto Color Emoji", system-ui, sans-serif';

/**
 * Expected values are in the browser's own notation. '#405060' reads as 'rgb(64, 80, 96)', a size
 * of 200 as zoom '2', and 990 milliseconds as '0.99s'. Opacity 40 is seen as 'rgba(255, 0, 0,
 * 0.4)' because the red from the row above still applies. The character limit of 50 cuts after
 * five times 'and again ', which is ten characters long, and an ellipsis follows.
 */
const PAGES: Record<string, Tour & { tab: string }> = {
  'Look, every style': {
    tab: 'appearance',
    options: [
      ...Object.entries(STYLES).map(
        ([name, id]): Option => [
          choose('Chat style', name),
          ['.chat-row', 'class'],
          `chat-row cs-look cs-${id} cs-fresh`,
        ],
      ),
    ],
  },
  'Look, own colours': {
    tab: 'appearance',
    options: [
      [color('Bubble background', '#ff0000'), ['.bubble', 'background-color'], 'rgba(255, 0, 0, 0.95)'],
      [number('Bubble opacity', 40), ['.bubble', 'background-color'], 'rgba(255, 0, 0, 0.4)'],
      [color('Message text color', '#405060'), ['.bubble', 'color'], 'rgb(64, 80, 96)'],
      [color('Keyword highlight', '#708090'), ['.keyword', 'color'], 'rgb(112, 128, 144)'],
      [color('Pill background', '#112233'), ['.name-pill', 'background-color'], 'rgb(17, 34, 51)'],
      [color('Pill text', '#445566'), ['.name-pill', 'color'], 'rgb(68, 85, 102)'],
      [
        color('Emote bubble background', '#778899'),
        ['.emote-circle', 'background-color'],
        'rgb(119, 136, 153)',
      ],
      [color('+N chip background', '#aabbcc'), ['.emote-more', 'background-color'], 'rgb(170, 187, 204)'],
      [color('+N chip text color', '#123456'), ['.emote-more', 'color'], 'rgb(18, 52, 86)'],
      [
        color('Role / avatar ring background', '#654321'),
        ['.chat-avatar', 'background-color'],
        'rgb(101, 67, 33)',
      ],
    ],
  },
  'Layout, structure': {
    tab: 'layout',
    options: [
      [number('Chat overlay size', 200), ['.overlay-page', 'zoom'], '2'],
      [choose('Username position', 'Overlap'), ['.name-pill', 'margin-bottom'], '-10px'],
      [number('Spacing between messages', 25), [row(2, '.chat-row'), 'margin-bottom'], '25px'],
      [number('Grouped message spacing', 9), [row(1, '.chat-row'), 'margin-bottom'], '9px'],
      [number('Bubble padding', 20), ['.bubble', 'padding-top'], '20px'],
      [number('Bubble corner radius', 33), ['.bubble', 'border-top-left-radius'], '33px'],
      [number('Icon size', 50), ['.chat-avatar', 'width'], '50px'],
      [number('Gap from bubble', 17), ['.bubble-row', 'column-gap'], '17px'],
      [number('Avatar padding', 7), ['.chat-avatar', 'padding-left'], '7px'],
      [flip('Show Twitch badges in username'), ['.name-pill img', 'count'], '0'],
      [flip('Show channel name'), ['.name-pill small', 'text'], '· AnnTV'],
      [number('Logo size', 40), ['.bubble .chat-logo', 'width'], '40px'],
      [
        number('Glow intensity', 20),
        ['.bubble .chat-logo', 'filter'],
        'drop-shadow(rgba(145, 70, 255, 0.7) 0px 0px 10px)',
      ],
      [number('Max emotes before +overflow', 2), ['.emote-more', 'text'], '+3'],
      [number('Emote bubble size', 90), ['.emote-circle', 'width'], '90px'],
      [number('Giant emote size', 20), ['.bubble .chat-emote', 'height'], '42px'],
    ],
  },
  'Layout, other signs': {
    tab: 'layout',
    options: [
      [flip('Prefer role badge over avatar'), [row(1, '.chat-avatar svg'), 'count'], '1'],
      [flip('Use platform logo'), ['.bubble .chat-logo', 'count'], '0'],
      [number('Indicator size', 15), ['.bubble .chat-dot', 'width'], '15px'],
      [
        number('Glow intensity', 30),
        ['.bubble .chat-dot', 'box-shadow'],
        'rgba(169, 112, 255, 0.7) 0px 0px 30px 10px',
      ],
      [flip('Pulse animation'), ['.bubble .chat-dot', 'animation-name'], 'dotPulse'],
      [flip('Emote combo'), ['.emote-pill', 'count'], '1'],
    ],
  },
  'Layout, places of the sign': {
    tab: 'layout',
    options: [
      [number('Max messages visible', 3), ['.row-motion', 'count'], '3'],
      [pick('Indicator style', 'Corner'), [SIGN, 'class'], 'bubble-corner'],
      [pick('Indicator style', 'Bar'), [SIGN, 'class'], 'bubble-bar'],
      [pick('Indicator style', 'Off'), [SIGN, 'class'], 'nothing there'],
      [flip('Show left icon'), ['.chat-avatar', 'count'], '0'],
    ],
  },
  Type: {
    tab: 'type',
    options: [
      [pick('Font', 'Space Mono'), ['.bubble', 'font-family'], MONO],
      [number('Message font size', 22), ['.bubble', 'font-size'], '22px'],
      [number('Username font size', 15), ['.name-pill', 'font-size'], '15px'],
      [number('Emoji size', 40), ['.bubble .emoji', 'font-size'], '40px'],
      [number('Message character limit', 50), [row(2, '.bubble'), 'text'], `${'and again '.repeat(5)}…`],
    ],
  },
  'Animation, how lines come': {
    tab: 'animation',
    options: [
      [pick('Appear easing', 'Linear'), ['.name-pill', 'animation-timing-function'], 'linear'],
      [number('Appear duration', 990), ['.name-pill', 'animation-duration'], '0.99s'],
      [flip('Avatar grows in'), ['.chat-avatar', 'animation-name'], 'none'],
      [flip('Message bubble grows in'), ['.bubble', 'animation-name'], 'none'],
      [
        onNewLines(number('Text reveal duration', 2400)),
        ['.chat-body > .chat-unit:last-child', 'animation-delay'],
        '2.211s',
      ],
      [flip('Group consecutive messages'), ['.name-pill', 'count'], '4'],
      [number('Exit duration', 1500), ['.row-motion', '--out'], '1500ms'],
    ],
  },
  'Animation, without some of it': {
    tab: 'animation',
    options: [
      [flip('Username pill grows in'), ['.name-pill', 'animation-name'], 'none'],
      [onNewLines(flip('Text reveal (character stagger)')), ['.chat-unit', 'count'], '0'],
      [onNewLines(flip('Animate new messages')), ['.enters', 'count'], '0'],
    ],
  },
};

// `tab` is taken out here and the rest of the entry is passed on, so an entry may also bring its
// own chat.
test.each(Object.entries(PAGES))('%s', async (_, { tab, ...tour }) => {
  await studio.openTab(tab);
  // These two tabs have options that are reached after unfolding; appearance and type are used as
  // they open.
  if (['layout', 'animation'].includes(tab)) await unfold(studio.settings);
  await studio.source.tryOut(tour);
});
