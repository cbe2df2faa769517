/*
 * Plays whole streams through `nextRecord` on a made-up clock and checks the phase, start and end
 * that come out. `evening` keeps one record and one time, and its chained calls either move that
 * time or send news at it, so the order of the calls is the story being told. A restart sends the
 * record through `savedRecord`, JSON and `afterRestart`, as if it had been written to disk and
 * read back. Since the chain hands back the same object, a later call changes what an earlier
 * variable sees.
 */
import { expect, it } from 'vitest';
import { isUnwatched, NO_STREAM, nextRecord, type StreamNews } from './record.ts';
import { afterRestart, readSaved, savedRecord } from './saved.ts';
import type { LiveReport, SenderReport } from './signs.ts';

const MINUTE = 60_000;
/**
 * Minute 0 of each story. It has to be far from 0, because a time of 0 in the record means that
 * there is none.
 */
const EVENING = 1_700_000_000_000;

/** A stream as it is heard of, by the minute. */
function evening(first = NO_STREAM) {
  let record = first;
  // It moves only in `until` and `sleepUntil`. Reports that follow each other without one of these
  // fall into the same millisecond.
  let now = EVENING;
  const hear = (news: StreamNews) => {
    // The same order as in the hub's `hear`: a gap is settled by a "time" of its own before the
    // news that came after it. No uptime is asked here, so a leap forward counts as a gap.
    if (isUnwatched(record, now)) record = nextRecord(record, { type: 'time' }, now);
    record = nextRecord(record, news, now);
  };
  // A missing time and 0 both give 0, and so does minute 0 itself: an end of 0 in the expectations
  // reads as "no end". A start an hour before the evening gives -60.
  const minuteOf = (at = 0) => (at ? Math.round((at - EVENING) / MINUTE) : at);
  const told = {
    /** Somebody looks twice a minute. */
    until(minute: number) {
      // Each half minute is heard, the last one at the minute asked for, so no gap arises on the
      // way. A minute that has already passed changes nothing.
      while (now < EVENING + minute * MINUTE) {
        now += MINUTE / 2;
        hear({ type: 'time' });
      }
      return told;
    },
    /** Nobody looks: the PC sleeps, or the app is closed. */
    sleepUntil(minute: number) {
      // Nothing is heard here, so the next news is what meets the gap. An earlier minute puts the
      // clock back, which the tests of a wrong clock rely on.
      now = EVENING + minute * MINUTE;
      return told;
    },
    platform(platform: string, report: LiveReport | boolean, since?: number) {
      // A plain boolean stands for the platform's own word on its stream. An object goes through
      // as it is: `{ live: true }` names no source, as when just a chat connection tells of it.
      const said = typeof report === 'boolean' ? { live: report, source: 'stream' as const } : report;
      // `since` is a minute here, whereas the one given to `obs` is a full time in milliseconds.
      // Without it the key is left out altogether, not set to undefined.
      const startedAt = since === undefined ? {} : { startedAt: EVENING + since * MINUTE };
      hear({ type: 'platform', platform, report: { ...said, ...startedAt } });
      return told;
    },
    obs(on: boolean, more: Partial<SenderReport> = {}) {
      hear({ type: 'sender', sender: 'obs', report: { on, ...more } });
      return told;
    },
    event(on: boolean) {
      hear({ type: 'sender', sender: 'event', report: { on, to: ['twitch'], isEnd: !on } });
      return told;
    },
    simulcast(
      on: boolean,
      { to = [] as string[], isPrivate = false, isHeld = false, isTaken = true, isInCloud = false } = {},
    ) {
      // Each call sends a complete word with the defaults filled in. Nothing carries over from the
      // call before, so `simulcast(false)` also says that no platform gets anything.
      hear({ type: 'simulcast', isPrivate, isHeld, isTaken, report: { on, to, isInCloud } });
      return told;
    },
    about(title: string) {
      hear({ type: 'about', title, category: '' });
      return told;
    },
    /** From minute, to minute, and whether the end stands. */
    stands() {
      const { phase, stream } = record;
      return [phase, minuteOf(stream?.startedAt), minuteOf(stream?.endedAt), stream?.isOver ?? false];
    },
    restart({ isClosed = true, bootedAt = 0 } = {}) {
      // The time stays as it is, so how long the app was closed is set by a `sleepUntil` before
      // this. JSON drops undefined fields, as the file would. A `bootedAt` of 0 means that the PC
      // has run since long before.
      record = afterRestart(JSON.parse(JSON.stringify(savedRecord(record, isClosed))), now, bootedAt);
      return told;
    },
    // Reads the record at the moment of the call, so it stays current when taken out of `told`. An
    // `id` to compare with has to be kept before the next stream begins.
    stream: () => record.stream!,
  };
  return told;
}

it('lasts from the first platform that had it to the last, whoever is quiet meanwhile', () => {
  const { stream, ...told } = evening();
  told.platform('twitch', true, 0).until(1).platform('kick', true, 1);
  const { id } = stream();
  told.until(90).platform('twitch', false).until(120);
  expect(told.stands()).toEqual(['live', 0, 0, false]);
  told.platform('kick', false);
  expect(told.stands()).toEqual(['ended', 0, 120, false]);
  told.until(124);
  expect(told.stands()).toEqual(['ended', 0, 120, true]);
  expect(stream()).toMatchObject({
    id,
    platforms: { twitch: { endedAt: EVENING + 90 * MINUTE }, kick: { endedAt: EVENING + 120 * MINUTE } },
  });
  // The next one, although Kick counts it to the same broadcast.
  told.until(140).platform('kick', true, 1);
  // Kick still names minute 1 as its start, but that lies in the stream that was over at 124. The
  // new one therefore counts from 140, when it was heard of.
  expect(told.stands()).toEqual(['live', 140, 0, false]);
  expect(stream().id).not.toBe(id);
});

it('goes on after a short break, and a chat connection that drops is none', () => {
  const told = evening();
  told.platform('kick', true, 0).until(20).platform('kick', false).until(22).platform('kick', true, 22);
  expect(told.stands()).toEqual(['live', 0, 0, false]);
  told.platform('kick', false).until(40);
  expect(told.stands()).toEqual(['ended', 0, 22, true]);

  // OBS has crashed, and counts anew.
  const obs = evening()
    .obs(true)
    .until(20)
    .obs(false)
    .until(21)
    .obs(true, { since: EVENING + 21 * MINUTE });
  // OBS names 21 as its start, yet it was gone for just a minute, so the stream keeps its start at
  // 0.
  expect(obs.stands()).toEqual(['live', 0, 0, false]);

  const chat = evening().platform('tiktok', { live: true }).until(10).platform('tiktok', { live: false });
  expect(chat.until(11).stands()).toEqual(['live', 0, 0, false]);
  // A dropped chat is waited for: a minute later the stream still runs, three minutes later it has
  // ended. The end is then dated back to the drop at 10, not to when the waiting stopped.
  expect(chat.until(13).stands()).toEqual(['ended', 0, 10, false]);
  // TikTok itself says that it is over.
  const over = evening().platform('tiktok', { live: true }).until(10);
  expect(over.platform('tiktok', { live: false, confirmed: true }).stands()).toEqual(['ended', 0, 10, false]);
});

it('goes on after a crash with the platform that still has it, and else ended when it was last seen', () => {
  const { stream, ...told } = evening();
  told.platform('twitch', true, 0).platform('tiktok', { live: true }).until(60);
  const { id } = stream();
  told.sleepUntil(70).restart().platform('tiktok', { live: true });
  expect([told.stands(), stream().id]).toEqual([['live', 0, 0, false], id]);
  told.platform('twitch', true, 0).until(90);
  expect([told.stands(), stream().id]).toEqual([['live', 0, 0, false], id]);

  told.sleepUntil(100).restart().platform('twitch', true, 99);
  // The app last saw the stream at 90, and Twitch names a start at 99. That can't be the same
  // stream, so there is a new id, while the start at 0 above kept the old one.
  expect([told.stands(), stream().id === id]).toEqual([['live', 99, 0, false], false]);
  told.until(110).sleepUntil(120).restart().until(124);
  expect(told.stands()).toEqual(['ended', 99, 110, true]);

  // It ended before the app was closed, which nobody has to wait for anew.
  const closed = evening().obs(true).until(10).obs(false).until(11).sleepUntil(14).restart();
  // The wait runs from the end at 10 and not from the restart at 14, so one minute after opening
  // it is already over.
  expect(closed.until(15).stands()).toEqual(['ended', 0, 10, true]);
});

it.each([
  ['stopped', 1],
  ['over', 10],
  ['running', 0],
])('is over in time where the PC’s clock was two hours ahead before the restart: it was %s', (_, minutes) => {
  // The wrong clock reads 120 to 140, and after the restart it reads 15, so all saved times lie
  // ahead of it. Taken as they are, they would keep the old stream waiting for hours. At 20 it has
  // to be over in all three cases, so that OBS begins a new one.
  const { stream, ...told } = evening();
  told.until(120).obs(true).until(130);
  if (minutes > 0) told.obs(false).until(130 + minutes);
  const { id } = stream();
  told.sleepUntil(15).restart().until(20).obs(true);
  expect([told.stands(), stream().id === id]).toEqual([['live', 20, 0, false], false]);
});

it('ends a stream in the evening whose end the PC slept through', () => {
  const { stream, ...told } = evening();
  told
    .platform('kick', true, 0)
    .platform('tiktok', { live: true })
    .obs(true, { to: ['kick'] })
    .until(60);
  const { id } = stream();
  told.sleepUntil(600).platform('kick', false);
  // The news comes at 600, but the PC last looked at 60, and that is the end. The nap below shows
  // the other outcome: Twitch still names its start at 0, so twenty unwatched minutes end nothing.
  expect(told.stands()).toEqual(['ended', 0, 60, false]);
  // Its chat connects anew, for the stream of this morning.
  told.platform('tiktok', { live: false }).platform('tiktok', { live: true });
  expect([told.stands(), stream().id === id]).toEqual([['live', 600, 0, false], false]);

  const nap = evening().platform('twitch', true, 0).until(10).sleepUntil(30).platform('twitch', true, 0);
  expect(nap.stands()).toEqual(['live', 0, 0, false]);
});

it('goes on when Sendaro is opened anew in mid-stream, and OBS has its line back at once', () => {
  const kick = { to: ['kick'] };
  const told = evening().obs(true, { isOurs: true }).simulcast(true, kick).until(30).sleepUntil(31).restart();
  // All three reports fall into minute 31. With no time between them, each check would catch a
  // phase that leaves "live" even for a moment.
  expect(told.obs(true, { isOurs: true, isCut: true }).stands()).toEqual(['live', 0, 0, false]);
  expect(told.obs(true, { isOurs: true }).stands()).toEqual(['live', 0, 0, false]);
  expect(told.simulcast(true, { ...kick, isTaken: false }).stands()).toEqual(['live', 0, 0, false]);
});

it('is private until the simulcast says otherwise, and begins only then', () => {
  const told = evening().simulcast(false, { isPrivate: true });
  expect(told.stands()[0]).toBe('off');
  told.obs(true, { isOurs: true });
  told.simulcast(true, { isPrivate: true });
  // The undefined entries become 0 before comparing, because `minuteOf` gives 0 for a missing
  // time.
  expect(told.until(10).stands()).toEqual(['private', undefined, undefined, false].map(one => one ?? 0));
  told.simulcast(true, { to: ['twitch'] });
  // The start is 10, when Twitch began to get it, and not 0, when OBS began to send.
  expect(told.until(11).stands()).toEqual(['live', 10, 0, false]);
  expect(told.simulcast(true, { to: ['twitch'], isHeld: true }).stands()).toEqual(['held', 10, 0, false]);

  // The app was closed meanwhile, and OBS counts the test too.
  const later = evening().simulcast(true, { isPrivate: true }).until(10).simulcast(true).until(20).restart();
  later.obs(true, { isOurs: true, since: EVENING }).simulcast(true);
  // OBS names minute 0 as its start, but the saved start at 10 is the one that stands.
  expect(later.until(21).stands()).toEqual(['live', 10, 0, false]);

  // The link to OBS was lost for a moment, and then its line.
  const kick = { to: ['kick'] };
  const linked = evening().obs(true, { isOurs: true }).simulcast(true, { isPrivate: true });
  linked.until(10).simulcast(true, kick).until(20).obs(false, { isLost: true }).until(21);
  linked.obs(true, { since: EVENING }).until(30).obs(true, { isCut: true }).simulcast(false, kick);
  expect(linked.until(31).obs(true).stands()).toEqual(['live', 10, 0, false]);

  // OBS sends to Twitch by itself, which no test of the simulcast holds back.
  const direct = evening()
    .simulcast(false, { isPrivate: true })
    .obs(true, { to: ['twitch'] });
  expect(direct.stands()).toEqual(['live', 0, 0, false]);
});

it('believes no platform that calls a stream live which nobody sends any more', () => {
  const told = evening().obs(true, { isOurs: true });
  expect(told.stands()[0]).toBe('connecting');
  told
    .simulcast(true, { to: ['twitch'] })
    .until(1)
    .platform('twitch', true, 0)
    .until(30);
  told.obs(false).simulcast(false);
  // Twitch hasn't said that it is off. The end still stands at 30, because whatever fed it stopped
  // then.
  expect(told.stands()).toEqual(['ended', 0, 30, false]);
  told.until(32).platform('twitch', true, 0);
  expect(told.stands()).toEqual(['ended', 0, 30, false]);
  told.platform('twitch', false).until(50);
  expect(told.stands()).toEqual(['ended', 0, 30, true]);
  // Twitch has told of the start itself, and takes some minutes to notice the end.
  const announced = evening()
    .event(true)
    .obs(true, { to: ['twitch'] })
    .platform('twitch', true, 0)
    .until(30);
  expect(announced.obs(false).until(32).stands()).toEqual(['ended', 0, 30, false]);
  // The event tells of the end at 32, two minutes after OBS stopped. The earlier time remains the
  // end.
  expect(announced.event(false).platform('twitch', true, 0).until(36).stands()[2]).toBe(30);
  // The app was opened in mid-stream, and has heard no start.
  const joined = evening().platform('twitch', true, -60).until(30).event(false).platform('twitch', true, -60);
  // At 33 Twitch is within `TRAILS_MS` of the end at 30. At 60 it no longer is, and `isUnasked`
  // takes over: its last "live" came at 30, before 30 + 5, so it counts as said about the old
  // stream.
  expect(joined.until(33).stands()).toEqual(['ended', -60, 30, true]);
  // It can't be asked for a while: what it had said before is no new stream, and what it says then is one.
  expect(joined.until(60).stands()).toEqual(['ended', -60, 30, true]);
  // A start at 58 lies after the end at 30, so `hasBegunSince` takes it for another stream and
  // Twitch is believed again.
  expect(joined.platform('twitch', true, 58).stands()).toEqual(['live', 58, 0, false]);
  // A phone streams there, of which nobody here knows.
  expect(told.platform('kick', true, 49).stands()).toEqual(['live', 49, 0, false]);
});

it('goes on while only the link to OBS is lost, until somebody tells of an end', () => {
  const told = evening().obs(true).until(10).obs(false, { isLost: true }).until(60);
  expect(told.stands()).toEqual(['live', 0, 0, false]);
  // It is back, and had stopped long before.
  expect(told.obs(false).stands()).toEqual(['ended', 0, 10, false]);

  // Its PC may have lost its power.
  const dark = evening().obs(true).until(10).obs(false, { isLost: true });
  // With nobody else to tell, a lost link is borne for about two hours: 119 minutes after the loss
  // at 10 the stream runs, after 121 it has ended, dated back to 10.
  expect([dark.until(129).stands(), dark.until(131).stands()]).toEqual([
    ['live', 0, 0, false],
    ['ended', 0, 10, false],
  ]);

  const seen = evening().obs(true).until(10).obs(false, { isLost: true }).platform('kick', true, 0).until(20);
  expect(seen.stands()).toEqual(['live', 0, 0, false]);
  // Kick had the stream after the link was lost, so the end is 20, when Kick stopped, and not 10.
  expect(seen.platform('kick', false).stands()).toEqual(['ended', 0, 20, false]);
  expect(seen.until(40).simulcast(true).until(50).simulcast(false).stands()).toEqual([
    'ended',
    40,
    50,
    false,
  ]);
});

it('breaks off with an OBS that nobody stopped, also after viewers have waited for it', () => {
  // A function, because each case changes its evening and needs a fresh one.
  const ours = () =>
    evening()
      .obs(true, { isOurs: true })
      .simulcast(true, { to: ['kick'] })
      .until(30);
  const brokeOff = (told: ReturnType<typeof evening>) => {
    // Checked first, since `brokeOff` says something about an end and would mean little for a
    // stream that still runs.
    expect(told.stands()[0]).toBe('ended');
    return told.stream().brokeOff;
  };
  const held = ours()
    .obs(false, { isLost: true })
    .simulcast(true, { to: ['kick'], isHeld: true })
    .until(40);
  expect(brokeOff(held.simulcast(false))).toBe(true);
  // Its line never came back.
  expect(brokeOff(evening().obs(true).until(10).obs(false, { isBroken: true }))).toBe(true);
  // Only the link was lost, long before.
  const far = evening().obs(true).platform('kick', true, 0).until(10).obs(false, { isLost: true }).until(40);
  expect(brokeOff(far.platform('kick', false))).toBe(false);
  // The PC went down, or Sendaro alone with what it sent.
  const direct = () =>
    evening()
      .obs(true, { to: ['twitch'] })
      .until(30)
      .sleepUntil(33);
  // Between the last look at 30 and the restart at 33, so the PC itself went down and took OBS
  // along. Without it, an OBS that sends to Twitch directly may have outlived the app, and nothing
  // is said to have broken off.
  const bootedAt = EVENING + 32 * MINUTE;
  expect(brokeOff(direct().restart({ isClosed: false, bootedAt }))).toBe(true);
  expect(brokeOff(direct().restart({ isClosed: false }))).toBe(false);
  expect(brokeOff(ours().sleepUntil(33).restart({ isClosed: false }))).toBe(true);
  expect(brokeOff(ours().sleepUntil(33).restart())).toBe(false);
  // From the cloud it went on.
  const inCloud = ours()
    .simulcast(true, { to: ['kick'], isInCloud: true })
    .sleepUntil(33);
  expect(brokeOff(inCloud.restart({ isClosed: false }))).toBe(false);
  // The next one comes from a phone.
  const phone = ours().obs(false, { isLost: true }).simulcast(false).until(60).platform('kick', true, 60);
  expect(phone.stream().brokeOff).toBe(false);
  expect(brokeOff(phone.until(90).platform('kick', false))).toBe(false);
});

it('bears the title of Twitch where it has the stream, else that of the first platform, and an edit at once', () => {
  const { stream, ...told } = evening();
  const say = (platform: string, title: string, since: number) =>
    told.platform(platform, { live: true, source: 'stream', title }, since);
  // The arguments are the steps: they run from left to right before the call, and the title is
  // read after them. Their values are of no use here.
  const titleAfter = (..._: unknown[]) => stream().title;
  expect(titleAfter(say('kick', 'On Kick', 0), say('youtube', 'On YouTube', 0))).toBe('On Kick');
  expect(titleAfter(say('twitch', 'On Twitch', 1), say('kick', 'Kick again', 0))).toBe('On Twitch');
  // Twitch's record of the stream lags behind.
  told.about('Edited');
  expect(titleAfter(say('twitch', 'On Twitch', 1))).toBe('Edited');
  // Twitch repeating its old title doesn't undo the edit, but a title it hasn't given before
  // replaces it.
  expect(titleAfter(say('twitch', 'Edited on Twitch', 1))).toBe('Edited on Twitch');
  // Kick goes on for some minutes, or is only the last to notice the end.
  expect(titleAfter(told.until(5).platform('twitch', false).until(9))).toBe('Edited on Twitch');
  say('twitch', 'Edited on Twitch', 9);
  expect(titleAfter(told.platform('twitch', false), say('kick', 'Late on Kick', 0))).toBe('Edited on Twitch');
  // Twitch has been gone for three minutes and Kick has spoken since, so Kick's title counts. In
  // the round before, Kick had said nothing new, and Twitch's title stayed even after four
  // minutes.
  expect(titleAfter(told.until(12))).toBe('Late on Kick');

  // Written ahead of a stream that no platform has named yet.
  told.platform('kick', false).platform('youtube', false).until(20).about('Tonight');
  expect(titleAfter(told.obs(true))).toBe('Tonight');
});

it('takes the clock of the PC as it is put right in mid-stream', () => {
  const told = evening();
  told.until(120).obs(true).until(125).sleepUntil(5).obs(true).until(15);
  // The start was noted as 120 by the wrong clock. Once the clock reads 5, that would lie ahead,
  // so the start becomes 5.
  expect(told.stands()).toEqual(['live', 5, 0, false]);
  told.obs(false).until(20);
  expect(told.stands()).toEqual(['ended', 5, 15, true]);
  told.obs(true);
  expect(told.stands()).toEqual(['live', 20, 0, false]);

  const late = evening().until(120).obs(true).until(125).obs(false).until(126).sleepUntil(6);
  expect(late.until(10).stands()[3]).toBe(true);
  const on = evening().until(120).platform('twitch', true, 0).until(125).sleepUntil(5).until(15);
  // Twitch's start at 0 lies before the corrected time too, so it is kept as it is.
  expect(on.stands()).toEqual(['live', 0, 0, false]);
  expect(on.platform('twitch', false).until(20).stands()).toEqual(['ended', 0, 15, true]);
});

it('opens with what is sound of an odd file', () => {
  for (const odd of [null, {}, { stream: null }, { stream: { id: 5 } }]) expect(readSaved(odd)).toBeNull();
  const stream = { id: EVENING, startedAt: EVENING, endedAt: 0 };
  const platforms = { kick: { startedAt: EVENING, endedAt: 0 }, twitch: null };
  const found = { stream: { ...stream, platforms }, senders: { obs: {} }, fedAt: null };
  const record = afterRestart(readSaved(found), EVENING);
  // The sound part of a file is kept and the rest dropped entry by entry: Twitch's null and the
  // empty OBS go, Kick stays. The step after it shows that `nextRecord` can work with what is
  // left.
  expect([record.stream?.platforms, record.senders]).toEqual([{ kick: platforms.kick }, {}]);
  expect(nextRecord(record, { type: 'time' }, EVENING + MINUTE).stream?.id).toBe(EVENING);
});
