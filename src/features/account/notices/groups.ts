/*
 * Lists the notices the streamer can choose about, as plain data in four groups, with the texts
 * and a sample message for each. The page draws its cards and rows from it, and `choices.ts`
 * derives `EMAIL_KINDS` from the same rows, so a row added or removed here changes both the page
 * and what the presets and "Stop all optional emails" save. Whether a row shows isn't decided
 * here: that depends on the account's prefs and on what this PC reports. The group texts are
 * wrapped in `msg` here and go through `t` when the page draws them.
 */
import { Cloud, type LucideIcon, MessageCircleQuestion, Plug, Radio } from 'lucide-react';
import { msg } from '#shared/msg.ts';
import type { NotifyKind } from '#shared/notifyKinds.ts';

/**
 * A row can have an e-mail side, a side on this PC, or both. Without `appOnly` its `id` becomes a
 * key of the account's `email` choices, as with `trouble`, which has no `pc`. With `appOnly` it
 * needs a `pc`, or `isPcRowShown` gets undefined and the row never shows. The two names can
 * differ: `report` is `stats` on this PC, and the flashing of a row goes by `pc`.
 * `RECOMMENDED_EMAIL_KINDS` and `SCREEN_KINDS` repeat some ids as plain strings, so renaming an
 * `id` means changing them too.
 */
export interface NotifyRow {
  /** What the account calls it. */
  id: string;
  title: string;
  desc: string;
  /** In place of `desc` where the row is about this PC too, or about nothing else. */
  pcDesc?: string;
  /**
   * Only `report` has one: its `desc` promises a report after each stream, while this text speaks
   * of numbers on the Analytics pages.
   */
  pcSoloDesc?: string;
  /** An example of what comes. */
  subject: string;
  /**
   * Fixed sample text, like `subject`: the names, times and counts in it aren't read from the
   * streamer's own streams.
   */
  body: string;
  /** What nobody hears of while its e-mail is off. */
  warn?: string;
  /** Something went wrong. */
  problem?: true;
  /** No e-mail is ever sent of it. */
  appOnly?: true;
  /** The notice of this PC. */
  pc?: NotifyKind;
}

/**
 * A group whose rows are all filtered out gets no card. Signed out, the group with `report`,
 * `trouble` and `video` comes down to `report` at most, as the other two have no `pc`.
 */
export interface NotifyGroup {
  /**
   * Drawn at 16 pixels and hidden from screen readers, so the title has to say it all without the
   * icon.
   */
  icon: LucideIcon;
  /**
   * Also the card's React key, so groups in the same column need different titles.
   */
  title: string;
  sub: string;
  /** Ends with the choice to skip e-mails about what was seen. */
  skipSeen?: true;
  /**
   * Readonly, as the list is shared: the page filters it into a new array on each render, and
   * `choices.ts` reads it once, when that module loads.
   */
  rows: readonly NotifyRow[];
}

/**
 * The order is also the layout: the first group goes in the left column below the PC card, the
 * other three in the right one. Only the first has `skipSeen`; the account keeps a single value
 * for it, so a second group with it would show another switch for the same choice. A new row
 * without `appOnly` joins the preset `all` by itself, but `recommended` only once its id is in
 * that set. While the account has no value for it, it counts as off, so `presetOf` no longer finds
 * `all`.
 */
export const NOTIFY_GROUPS: readonly NotifyGroup[] = [
  {
    icon: Radio,
    title: msg('While you stream'),
    sub: msg('What can go wrong, while you can still do something about it.'),
    skipSeen: true,
    rows: [
      {
        id: 'drop',
        pc: 'drop',
        problem: true,
        title: msg('A platform dropped'),
        desc: msg('One of your platforms stopped getting your stream.'),
        subject: msg('Twitch stopped getting your stream'),
        body: msg('Your other platforms are still live. Sendaro keeps trying to bring Twitch back.'),
      },
      {
        id: 'protect',
        pc: 'protect',
        problem: true,
        title: msg('Disconnect protection kicked in'),
        desc: msg('Your connection was lost, and viewers see your BRB screen.'),
        subject: msg('Viewers see your BRB screen'),
        body: msg('Your stream stopped coming in. Your platforms stay live while you get it back.'),
      },
      {
        id: 'ended',
        pc: 'ended',
        problem: true,
        title: msg('We had to end your stream'),
        desc: msg("Your stream didn't come back in time, so it was ended on every platform."),
        subject: msg('Your stream was ended'),
        body: msg(
          "It didn't come back before the time for your BRB screen ran out. Go live again when you're ready.",
        ),
        warn: msg("If you're away from your PC, you won't know that your stream is over."),
      },
      {
        id: 'youtubeLive',
        pc: 'youtubeLive',
        problem: true,
        appOnly: true,
        title: msg('YouTube live warnings'),
        desc: msg("YouTube gets your stream but isn't live, or would end it by itself."),
        subject: msg("YouTube gets your stream, but it isn't live"),
        body: msg('Press Go live in YouTube Studio, or let Sendaro do it for you.'),
      },
    ],
  },
  {
    icon: Cloud,
    title: msg('Around your streams'),
    sub: msg('How a stream went, and what needs you before the next one.'),
    rows: [
      {
        id: 'report',
        pc: 'stats',
        title: msg('Stream stats are ready'),
        desc: msg('A report after each stream: how long, how many watched, and how steady it was.'),
        pcSoloDesc: msg('After each stream, its numbers are ready on the Analytics pages.'),
        subject: msg('Your stream report: 3 hours, 128 viewers at the peak'),
        body: msg('All platforms stayed live from start to end. Chat was busiest at 9:40 PM.'),
      },
      {
        id: 'trouble',
        title: msg('A stream had connection trouble'),
        desc: msg(
          'When OBS kept dropping or a platform said your stream was struggling: the report, with what helps. Sent even with report emails off.',
        ),
        subject: msg('Stream report: OBS dropped; YouTube: 3 drops'),
        body: msg(
          "Your stream had connection trouble. Here's what happened, and what helps before your next one. OBS lost its connection 5 times. That's usually the internet upload or Wi-Fi at your end. A cable instead of Wi-Fi helps most.",
        ),
      },
      {
        id: 'video',
        title: msg("A scheduled video didn't start"),
        desc: msg("A video you scheduled couldn't go live."),
        subject: msg("Your video didn't go live at 8:00 PM"),
        body: msg('No platform was turned on. Turn one on, then start the video or pick another time.'),
        warn: msg("Nobody is at the PC when a scheduled video starts: without the email, you won't know."),
      },
    ],
  },
  {
    icon: Plug,
    title: msg('Your connections'),
    sub: msg('Sign-ins, chats and actions that stopped working.'),
    rows: [
      {
        id: 'signedout',
        pc: 'signedout',
        problem: true,
        title: msg('A platform signed you out'),
        desc: msg('Sign in again, or its chat and your title changes stop working there.'),
        subject: msg('Kick needs you to sign in again'),
        body: msg('Until you do, Kick gets no chat messages and no title from Sendaro.'),
      },
      {
        id: 'unstable',
        pc: 'unstable',
        problem: true,
        appOnly: true,
        title: msg('A chat connection is unstable'),
        desc: msg("A platform's chat keeps dropping, so messages may be missing."),
        subject: msg('The TikTok chat keeps dropping'),
        body: msg('It came back each time, but messages in between may be missing.'),
      },
      {
        id: 'actionFailed',
        pc: 'actionFailed',
        problem: true,
        appOnly: true,
        title: msg('An action failed'),
        desc: msg("A step of one of your actions didn't work."),
        subject: msg("The action “Start soon” didn't finish"),
        body: msg('OBS has no scene with that name. Open the action to pick another one.'),
      },
      {
        id: 'overlayTooBig',
        pc: 'overlayTooBig',
        problem: true,
        appOnly: true,
        title: msg('Overlay settings not reaching your account'),
        desc: msg('They are too big to be kept there, usually because of a large picture.'),
        subject: msg('Your alert settings are too big for your account'),
        body: msg('They still work on this PC. Smaller pictures bring them to your other PCs too.'),
      },
      {
        id: 'data',
        title: msg('Your data'),
        desc: msg('Before something of yours is deleted, and when a copy that you asked for is ready.'),
        subject: msg('Two of your videos will be deleted in 7 days'),
        body: msg('Nobody has played them for a long time. Open your account to keep them.'),
        warn: msg("Without the email, things can be deleted before you've seen the warning."),
      },
    ],
  },
  {
    icon: MessageCircleQuestion,
    title: msg('Help and news'),
    sub: msg('Answers to you, and now and then something new.'),
    rows: [
      {
        id: 'help',
        title: msg('Answers to your questions'),
        desc: msg('When someone from the Sendaro team has answered you.'),
        subject: msg('Sendaro answered your question'),
        body: msg('Here is how you move your alerts to another scene in OBS.'),
        warn: msg('Without the email, you only see our answers in the help chat.'),
      },
      {
        id: 'bugQuestion',
        pc: 'bugQuestion',
        appOnly: true,
        title: msg('A question about your bug report'),
        desc: msg('We need to know something before we can fix it.'),
        subject: msg('A question about your bug report'),
        body: msg('Does it also happen while your overlay is closed?'),
      },
      {
        id: 'bugFixed',
        pc: 'bugFixed',
        appOnly: true,
        title: msg('A bug you reported was fixed'),
        desc: msg('Tells you whether the fix is there already or comes with the next update.'),
        subject: msg('A bug you reported is fixed'),
        body: msg('Alerts no longer wait for the last sound. It comes with the next update.'),
      },
      {
        id: 'tips',
        title: msg('Tips [advice]'),
        desc: msg('A few short emails on what Sendaro can do for your stream.'),
        subject: msg('Let chat pick the music'),
        body: msg('Song requests take two minutes to set up. Here is how.'),
      },
      {
        id: 'news',
        title: msg('News'),
        desc: msg('New features, about once a month.'),
        subject: msg('New in Sendaro: stream a video while you sleep'),
        body: msg('Pick your best streams, choose a time, and Sendaro goes live by itself.'),
      },
    ],
  },
];
