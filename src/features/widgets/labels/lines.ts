import type { StreamLabels } from '#shared/contract/labels.ts';
import type { StreamTimerView } from '#shared/contract/timers.ts';
import {
  COUNTER_LABELS,
  CUSTOM_LABEL_PREFIX,
  fillLabelTemplate,
  hasTimerToken,
  LABEL_KEYS,
  LABEL_KINDS,
  type LabelKey,
  labelWithPrefix,
  timerText,
  usualLabel,
} from '#shared/labels.ts';
import type { Settings } from '#shared/settings/index.ts';
import { isText, toText } from '#shared/settings/rules.ts';
import { inOneDirection, isolated, RIGHT_TO_LEFT } from '../../../overlay/direction.ts';

export type Labels = Settings['labels'];

export interface Line {
  key: string;
  /** Who or how much, between the words that say what it is. */
  parts: readonly [before: string, value: string, after: string];
  /** Another one means news, which moves. The seconds of a countdown are none. */
  news: string;
  /** Changes by itself. */
  ticks: boolean;
}

export interface LabelValues {
  labels: Partial<StreamLabels>;
  timers: readonly StreamTimerView[];
  clockOffset: number;
}

/** Looks a text up in the streamer's language. */
type Translate = (text: string) => string;

const VALUE = '{value}';

function builtIn(key: LabelKey, section: Labels, values: LabelValues, t: Translate): Line | null {
  const ticks = key === 'timer';
  const stored = ticks
    ? timerText(values.timers, '', values.clockOffset)
    : toText(values.labels[key as keyof StreamLabels] ?? (COUNTER_LABELS.has(key) ? 0 : ''));
  const value = stored.trim();
  if (!value) return null;

  const template = section.templates[key] || VALUE;
  const kind = LABEL_KINDS.find(one => one.key === key)!;
  const words = template === kind.template ? t(usualLabel(kind)) : template;
  const line = words.includes(VALUE) ? words : labelWithPrefix(words, VALUE);
  const at = line.indexOf(VALUE);
  const parts = section.overlay.showLabelNames
    ? ([line.slice(0, at), value, line.slice(at + VALUE.length)] as const)
    : (['', value, ''] as const);
  return { key, parts, news: ticks ? key : parts.join(''), ticks };
}

function custom({ id, text: template }: Labels['custom'][number], values: LabelValues): Line | null {
  const fill = (text: string, timers = values.timers, labels: LabelValues['labels'] = values.labels) =>
    fillLabelTemplate(text, { ...labels }, timers, values.clockOffset);
  const text = inOneDirection(template, asShown => {
    const shown = Object.entries(values.labels).map(([key, value]) => [
      key,
      isText(value) ? asShown(value) : value,
    ]);
    return fill(template, values.timers, Object.fromEntries(shown));
  });
  // What is no label stays as it was typed, and says nothing about whether there is news.
  const tokens = (template.match(/\{[^{}]*\}/g) ?? []).filter(token => fill(token) !== token);
  if (!text || (tokens.length > 0 && tokens.every(token => !fill(token)))) return null;
  return {
    key: CUSTOM_LABEL_PREFIX + id,
    parts: ['', text, ''],
    news: fill(template, []),
    ticks: hasTimerToken(template),
  };
}

/** What the overlay says, line by line. `only`: the one label that its address names, hidden elsewhere or not. */
export function labelLines(section: Labels, values: LabelValues, only: string | null, t: Translate): Line[] {
  const wants = (key: string, isShown: boolean) => (only === null ? isShown : key === only);
  return [
    ...LABEL_KEYS.filter(key => wants(key, section.show[key] === true)).map(key =>
      builtIn(key, section, values, t),
    ),
    ...section.custom
      .filter(({ id, show }) => wants(CUSTOM_LABEL_PREFIX + id, show))
      .map(label => custom(label, values)),
  ].filter(line => line !== null);
}

/** "Ann (1500)": an Arabic or Hebrew name would draw the amount behind it to its other side. */
export const withAmountBehind = (value: string) =>
  value.replace(/^.+(?= \([^()]*\)$)/su, name => (RIGHT_TO_LEFT.test(name) ? isolated(name) : name));

/** Stands in for what nobody has done yet, while the streamer looks at the preview. */
export const SAMPLE_LABELS: Partial<StreamLabels> = {
  latestFollow: 'FreshFollower',
  latestSub: 'LoyalViewer',
  latestGift: 'SubGifter (x5)',
  latestCheer: 'CheerMaker (500)',
  latestRaid: 'RaidLeader (128)',
  latestDonation: 'ChatPatron ($10.00)',
  latestSuperchat: 'ChatPatron ($10.00)',
  sessionTopCheer: 'BigSpender (2000)',
  latestTiktokGift: 'GiftSender (12x Rose)',
  sessionTopDonation: 'ChatPatron ($25.00)',
  latestMember: 'NewMember',
};
