/*
 * Shows one recommended time as a button that selects or deselects it, with its score, its ratings
 * and, where given, the reasons behind it. The selection belongs to the parent; the card only
 * keeps whether the reasons are unfolded. Ratings arrive as words, which say turns into a
 * translated text and a colour by way of the tables, with a fallback for words the tables don't
 * have.
 */
import { Check } from 'lucide-react';
import { useState } from 'react';
import type { BestTimeSlot, SchedulerPlatform, WeekSlot } from '#shared/contract/videoScheduler.ts';
import { type PillTone, StatusPill } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { Mark } from '../platforms.tsx';
import { slotText } from '../posts.ts';

/**
 * Maps a rating word to its untranslated text and its colour; say translates the text on use.
 */
type Words = Readonly<Record<string, readonly [text: string, tone: PillTone]>>;

const ACTIVITY: Words = {
  very_high: [msg('very high'), 'success'],
  high: [msg('high'), 'warning'],
  medium: [msg('medium'), 'neutral'],
  low: [msg('low'), 'neutral'],
};
/**
 * The colours run against those of the other tables: here "high" is the bad end and "low" the good
 * one.
 */
const COMPETITION: Words = {
  high: [msg('high competition'), 'danger'],
  medium: [msg('medium competition'), 'warning'],
  low: [msg('low competition'), 'success'],
};
const QUALITY: Words = {
  high: [msg('High confidence'), 'success'],
  medium: [msg('Medium confidence'), 'warning'],
  low: [msg('Limited data: estimate'), 'danger'],
};
/** A language model may use words of its own. */
const say = (words: Words, value: string, otherwise: string): [text: string, tone: PillTone] => {
  // Object.hasOwn keeps a word such as "constructor" from finding something inherited from
  // Object.prototype instead of a table entry.
  const known = Object.hasOwn(words, value) ? words[value] : null;
  return known ? [t(known[0]), known[1]] : [otherwise, 'neutral'];
};

interface SlotCardProps {
  slot: BestTimeSlot;
  platform: SchedulerPlatform;
  isSelected: boolean;
  /**
   * Gets the slot when it is chosen, and null when the chosen one is pressed again.
   */
  onSelect: (slot: WeekSlot | null) => void;
}

export function SlotCard({ slot, platform, isSelected, onSelect }: SlotCardProps) {
  const [isOpen, setOpen] = useState(false);
  // The score's bar is capped at full width while the number is shown as it came: 120 would draw a
  // 100% bar beside "120".
  const { score, confidence, reasoning, layerBreakdown } = slot;
  // An unknown word is shown with its underscores as spaces, so "extremely_high" reads "extremely
  // high". String and ?? '' keep a missing value from throwing at replaceAll.
  const [activity] = say(
    ACTIVITY,
    slot.audienceActivity,
    String(slot.audienceActivity ?? '').replaceAll('_', ' '),
  );
  // An unknown level is still put into a phrase: "fierce" becomes "fierce competition", in the
  // neutral colour.
  const [competition, competitionTone] = say(
    COMPETITION,
    slot.competitionLevel,
    t('{level} competition', { level: slot.competitionLevel }),
  );
  // An unknown word is shown unchanged, in neutral.
  const [quality, qualityTone] = say(QUALITY, slot.dataQuality, slot.dataQuality);
  // The percentages are part of the labels; nothing is weighted here. Layers without text are
  // dropped, and with none left the "Why this slot" button goes too. layerBreakdown itself may be
  // absent.
  const layers = [
    [t('Your post history (60%)'), layerBreakdown?.historicalPerformance],
    [t('Audience availability (25%)'), layerBreakdown?.audienceAvailability],
    [t('Algorithm prior (15%)'), layerBreakdown?.algorithmPrior],
  ].filter(([, text]) => text);

  return (
    <div className="scheduler-slot" data-selected={isSelected || undefined}>
      <button type="button" aria-pressed={isSelected} onClick={() => onSelect(isSelected ? null : slot)}>
        <span className="sd-line">
          <Mark platform={platform} />
          <b>{slotText(slot)}</b>
          <span className="sd-hint">{activity}</span>
          <StatusPill tone={competitionTone} dot={false}>
            {competition}
          </StatusPill>
          {isSelected && <Check size={14} aria-hidden="true" />}
        </span>
        <span className="scheduler-score">
          <span style={{ '--done': `${Math.min(100, score)}%` }} />
          {score}
        </span>
        <span className="sd-line">
          <StatusPill tone={qualityTone} dot={false}>
            {t('{pct}%', { pct: confidence })} · {quality}
          </StatusPill>
        </span>
        {reasoning && <span className="sd-hint">{reasoning}</span>}
      </button>
      {layers.length > 0 && (
        <>
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
          >
            {isOpen ? t('Hide layers') : t('Why this slot')}
          </button>
          <Collapse show={isOpen}>
            <dl className="scheduler-layers">
              {layers.map(([name, text]) => (
                <div key={name}>
                  <dt>{name}</dt>
                  <dd>{text}</dd>
                </div>
              ))}
            </dl>
          </Collapse>
        </>
      )}
    </div>
  );
}
