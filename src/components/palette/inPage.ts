/*
 * Holds a fixed table of headings and settings, each with the tab it stands on. A small helper
 * turns one call into several rows, so a tab's name and kind are written once for a run of labels.
 * The calls are spread into one flat list when the module loads, and their order is the order of
 * the list. The labels are English source texts passed through `msg`, not translated here, so the
 * table doesn't change with the language.
 */
import { msg } from '#shared/msg.ts';

/** Something on a page that a streamer may look for. `label` is a heading or a label there, word for word. */
export interface InPageRow {
  /**
   * Key of the tab, such as 'ttsEngine'. It is typed as plain text, so the compiler doesn't notice
   * a misspelled one.
   */
  tab: string;
  /**
   * A heading that is renamed on the page needs the same change here, as nothing in the types ties
   * the two together.
   */
  label: string;
  /**
   * Both are also kinds of a palette entry, where the scoring adds 2 points for a section and none
   * for a setting.
   */
  kind: 'section' | 'setting';
}

/**
 * The labels come as rest arguments, each giving one row: 'section', 'appearance', 'Chat style'
 * and 'Preview scene' make two, both with the tab 'appearance' and the kind 'section'. Order and
 * duplicates stay as they are, and a call without labels gives an empty list.
 */
const rows = (kind: InPageRow['kind'], tab: string, ...labels: string[]): InPageRow[] =>
  labels.map(label => ({ tab, label, kind }));

/**
 * A tab can have several calls, because one call carries a single kind and a long run of labels
 * may be split. 'layout' has three: one with 3 sections, then two with 3 and 2 settings, so 8 rows
 * in all. Where a tab has both kinds, its sections stand before its settings; keep a new row next
 * to the others of its tab.
 */
export const IN_PAGE_ROWS: readonly InPageRow[] = [
  ...rows('section', 'appearance', msg('Chat style'), msg('Preview scene')),
  ...rows('section', 'layout', msg('Structure'), msg('Left icon'), msg('Platform indicator')),
  ...rows(
    'setting',
    'layout',
    msg('Chat overlay size'),
    msg('Username position'),
    msg('Max messages visible'),
  ),
  ...rows('setting', 'layout', msg('Spacing between messages'), msg('Show Twitch badges in username')),
  ...rows('setting', 'type', msg('Font family'), msg('Message font size'), msg('Username font size')),
  ...rows('setting', 'type', msg('Emoji size'), msg('Message character limit')),
  ...rows('section', 'animation', msg('Appear animation'), msg('Exit animation')),
  ...rows('setting', 'animation', msg('Group consecutive messages'), msg('Animate new messages')),
  ...rows('section', 'events', msg('Event types'), msg('Alerts'), msg('Hide redeems: Chat overlay')),
  ...rows('section', 'events', msg('Mute users: Chat overlay'), msg('Viewer joins'), msg('Clear chat')),
  ...rows('section', 'keywords', msg('Translation'), msg('Keywords')),
  ...rows('setting', 'keywords', msg('Translate chat in other languages')),
  ...rows('section', 'sounds', msg('Who hears them')),
  ...rows('setting', 'sounds', msg('First-time chatter'), msg('TikTok joins and likes')),
  ...rows('section', 'censor', msg('Preset'), msg('Test it')),
  ...rows('setting', 'censor', msg('Enable censor'), msg('Censor character'), msg('Affect chat overlay')),
  ...rows('section', 'alertBox', msg('When alerts pile up'), msg('Spoken alert'), msg('Illustration')),
  ...rows('section', 'sendaroBotGeneral', msg('Greetings'), msg('What the bot does')),
  ...rows('setting', 'sendaroBotGeneral', msg('Who posts'), msg('Speed limits'), msg('Spread the word')),
  ...rows('section', 'sendaroBotCommands', msg('Your commands'), msg('Built-in commands')),
  ...rows('section', 'sendaroBotModeration', msg('Auto-moderation'), msg('Filters')),
  ...rows('section', 'sendaroBotModeration', msg('Escalation ladder'), msg('Test a message')),
  ...rows('section', 'sendaroBotModeration', msg("Replay this session's chat")),
  ...rows(
    'section',
    'sendaroBotLoyalty',
    msg('Loyalty currency'),
    msg('Leaderboard'),
    msg('Change a balance'),
  ),
  ...rows('setting', 'sendaroBotRaidsAds', msg('Shout them out'), msg('Post when ads start')),
  ...rows('section', 'ttsEngine', msg('Voice service'), msg('Output'), msg('Default voices')),
  ...rows('section', 'ttsEngine', msg('Save TTS audio to disk'), msg('More voice services')),
  ...rows('setting', 'ttsEngine', msg('Audio output device'), msg('Master volume'), msg('Highlight voice')),
  ...rows('section', 'ttsVoices', msg('Live queue'), msg('Voice aliases'), msg('Per-user voices')),
  ...rows('section', 'ttsAudience', msg('Which chats get read'), msg('How much to clean up messages')),
  ...rows('setting', 'ttsAudience', msg('Muted for this stream'), msg('Blocked words and people')),
  ...rows('setting', 'ttsAudience', msg('Say words differently'), msg('Slow down chatty people')),
  ...rows('section', 'ttsBehavior', msg('How much waits to be read'), msg('Built-in chat commands')),
  ...rows('section', 'ttsExternal', msg('Speaker.bot-compatible API')),
  ...rows('setting', 'ttsPill', msg('Show the pill on stream')),
  ...rows('section', 'polls', msg('Twitch prediction'), msg('Chat poll voting')),
  ...rows('section', 'streamInfo', msg('Presets'), msg('Shield mode')),
  ...rows('section', 'streamInfo', msg('Stream marker'), msg('Across platforms')),
  ...rows('setting', 'streamInfo', msg('Count viewers from'), msg('A stream starts when')),
  ...rows('setting', 'streamInfo', msg('Follower-only chat'), msg('Sub-only chat'), msg('Slow mode')),
  ...rows('section', 'dataManager', msg('Backup and restore'), msg('Import commands'), msg('Share codes')),
  ...rows('setting', 'dataManager', msg('Share usage and error reports')),
  ...rows('setting', 'dataManager', msg('Include passwords and API keys')),
  ...rows('setting', 'goals', msg('Track goals')),
  ...rows('setting', 'timer', msg('Use timers')),
  ...rows('section', 'wheel', msg('Spin wheel')),
  ...rows('setting', 'wheel', msg('Spin sounds')),
  ...rows('section', 'labels', msg('Stream labels'), msg('Your own labels')),
  ...rows('setting', 'eventList', msg('Rows shown'), msg('Empty the list when a stream starts')),
  ...rows('setting', 'emoteWall', msg('Unicode emoji'), msg('Direction'), msg('Max on screen')),
  ...rows('setting', 'likesStyle', msg('Random heart color'), msg('Base heart size')),
  ...rows('setting', 'tiktokJoins', msg('Join sound')),
  ...rows('setting', 'carrouselContent', msg('Show all tips in preview')),
  ...rows('setting', 'language', msg('App language'), msg('Overlay language')),
  ...rows('section', 'streamerMode', msg('When to hide your private info'), msg('What gets hidden')),
  ...rows('section', 'about', msg('Something not working?'), msg('Diagnostics'), msg('Diagnostic logs')),
  ...rows('setting', 'about', msg('Keep logs for')),
];
