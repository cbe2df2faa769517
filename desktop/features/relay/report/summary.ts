/*
 * Boils a finished stream's report down to one translated sentence. Findings with the tone 'bad'
 * become phrases about the streamer's own side, troubled platforms become a name with an outcome,
 * and the two groups are joined with the own side first. If neither yields a phrase, the sentence
 * says that there were no drops.
 */
import { clockTime } from '#shared/clockTime.ts';
import type { AfterStreamReport, ReportPlatform } from '#shared/contract/relayReport.ts';
import { verbatim } from '#shared/msg.ts';
import type { Translate, TranslateCount } from '#shared/platforms/capabilities.ts';
import { cameLateToSome, senderName } from '#shared/relay/dropWords.ts';
import { neverTookStream, wasTroubled } from '#shared/relay/reportTrouble.ts';
import { inARow } from '#shared/written.ts';
import { isFromPhone } from './findings.ts';

interface Words {
  t: Translate;
  tp: TranslateCount;
}

/** What went wrong on the streamer's side, in a few words. */
function ownTrouble({ t }: Words, report: AfterStreamReport, kind: string) {
  const who = senderName({ t }, report.dropped ?? report.sender);
  if (kind === 'frozen') return t('your picture got stuck');
  if (kind === 'pc_behind') return t('your computer fell behind');
  if (kind === 'upload_behind') return cameLateToSome(report.platforms) ? [] : t('your upload fell behind');
  if (kind === 'kept_out') return t("{who} couldn't come back", { who });
  if (kind === 'obs_lost') return t('{who} closed or crashed', { who });
  if (kind === 'relay_lost') return t('it broke off on this PC');
  // An empty array vanishes in the flatMap of summary, so a kind without words here adds nothing
  // to the sentence.
  if (kind !== 'obs_dropped') return [];
  if (isFromPhone(report)) return t('your phone stopped sending');
  return t('{who} dropped', { who });
}

/**
 * Expects a platform that wasTroubled let through: without drops or a failed cut, it is called
 * late. The first match wins, so a failed platform with 3 drops reads 'stopped', not '3 drops'.
 */
function outcome({ t, tp }: Words, platform: ReportPlatform) {
  if (platform.failed) return t('stopped');
  if (neverTookStream(platform)) return t('never live');
  const { drops, behindMs = 0 } = platform;
  if (drops === 0 && platform.cut === 'failed') {
    return t('live for {time}', { time: clockTime(platform.liveMs) });
  }
  if (drops === 0) return t('late for {time}', { time: clockTime(behindMs) });
  return tp(drops, '{count} drop', '{count} drops');
}

/** The stream in one sentence. */
export function summary(report: AfterStreamReport, words: Words) {
  const { t } = words;
  const { platforms, findings } = report;
  const troubled = platforms
    .filter(wasTroubled)
    .map(platform => t('{name}: {why}', { name: platform.name, why: outcome(words, platform) }));
  const own = findings
    .filter(({ tone }) => tone === 'bad')
    .flatMap(({ kind }) => ownTrouble(words, report, kind));
  // Empty groups have to go before the join, or a stray '; ' would stay. A frozen picture and 2
  // drops on Kick give 'your picture got stuck; Kick: 2 drops'.
  const what = [own, troubled]
    .filter(({ length }) => length > 0)
    .map(all => t(verbatim('{all}'), { all: inARow(all) }))
    .join('; ');
  if (what) return t('Stream report: {what}.', { what });
  return platforms.length === 1
    ? t('Stream report: no drops on {platform}.', { platform: platforms[0]!.name })
    : t('Stream report: no drops on any of your {count} platforms.', { count: platforms.length });
}
