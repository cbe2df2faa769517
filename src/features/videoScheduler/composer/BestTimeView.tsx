/*
 * Presents the posting advice stored with a post and lets the user pick a weekly slot for each
 * platform. `readAdvice` turns the stored result into a typed shape, and each enabled platform
 * gets a section that folds open to its slots. The choice isn't kept here: a click goes up through
 * `onSelectSlot` and comes back in `post.selectedSlots`. Local state covers only what is folded
 * open.
 */
import { Check, ChevronDown } from 'lucide-react';
import { useState } from 'react';
import type { ScheduledPost, SchedulerPlatform, WeekSlot } from '#shared/contract/videoScheduler.ts';
import { Notice, StatusPill } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t, tp } from '../../../i18n/index.ts';
import { isKnown, Mark, PLATFORM_NAMES } from '../platforms.tsx';
import { isSameSlot, slotText } from '../posts.ts';
import { type Advice, readAdvice } from './advice.ts';
import { SlotCard } from './SlotCard.tsx';

/**
 * Null takes the choice for that platform back.
 */
type Choose = (platform: SchedulerPlatform, slot: WeekSlot | null) => void;
type PlatformAdvice = Advice['platforms'][number];

interface PlatformProps {
  advice: PlatformAdvice;
  platform: SchedulerPlatform;
  /**
   * Undefined or null when nothing is chosen for this platform.
   */
  chosen: WeekSlot | null | undefined;
  onSelect: (slot: WeekSlot | null) => void;
}

/**
 * The further slots, folded away at first. The early return for an empty list has to stay below
 * `useState`, as hooks must run in the same order on every render.
 */
function Alternatives({ advice, chosen, onSelect }: PlatformProps) {
  const [isOpen, setOpen] = useState(false);
  const { alternatives } = advice;
  if (alternatives.length === 0) return null;
  const { length: count } = alternatives;
  return (
    <>
      <button
        type="button"
        className="ui-btn-ghost ui-btn-sm"
        aria-expanded={isOpen}
        onClick={() => setOpen(!isOpen)}
      >
        {isOpen
          ? tp(count, 'Hide {count} alternative window', 'Hide {count} alternative windows')
          : tp(count, 'Show {count} alternative window', 'Show {count} alternative windows')}
      </button>
      <Collapse show={isOpen}>
        <div className="sd-list">
          {alternatives.map(slot => {
            // Makes each button a toggle: clicking the chosen slot passes null and clears it,
            // clicking another replaces the choice. The slot's text is also the React key, so two
            // alternatives must not read the same.
            const isChosen = isSameSlot(chosen, slot);
            return (
              <button
                key={slotText(slot)}
                type="button"
                className="scheduler-slot"
                aria-pressed={isChosen}
                onClick={() => onSelect(isChosen ? null : slot)}
              >
                <span className="sd-line">
                  <b>{slotText(slot)}</b>
                  <span className="sd-hint">{t('score {score}', { score: slot.score })}</span>
                  {isChosen && <Check size={14} aria-hidden="true" />}
                </span>
                <span className="sd-hint">{slot.tradeoff}</span>
              </button>
            );
          })}
        </div>
      </Collapse>
    </>
  );
}

/**
 * The opened part of a platform's section. The best slots and the alternatives are compared with
 * the same `chosen`, so a pick in one group unmarks the other.
 */
function PlatformSlots(props: PlatformProps) {
  const { advice, platform, chosen, onSelect } = props;
  // Empty summaries are filtered out before they become paragraphs. At most ten suggested tags are
  // shown, for display only: clicking them does nothing.
  const { top3, platformInsight, dataConfidenceSummary, tagSuggestions } = advice;
  return (
    <div className="sd-card-body">
      {[dataConfidenceSummary, platformInsight].filter(Boolean).map(text => (
        <p key={text} className="sd-hint">
          {text}
        </p>
      ))}
      <h4 className="ui-label">{t('Top recommendations')}</h4>
      {top3.map(slot => (
        <SlotCard
          key={slotText(slot)}
          slot={slot}
          platform={platform}
          isSelected={isSameSlot(chosen, slot)}
          onSelect={onSelect}
        />
      ))}
      <Alternatives {...props} />
      {tagSuggestions.length > 0 && (
        <div className="sd-line">
          <span className="ui-label">{t('Suggested tags')}</span>
          {tagSuggestions.slice(0, 10).map(tag => (
            <StatusPill key={tag} dot={false}>
              #{tag}
            </StatusPill>
          ))}
        </div>
      )}
    </div>
  );
}

interface BestTimeViewProps {
  post: ScheduledPost;
  onSelectSlot: Choose;
  onRefresh: () => void;
  isLoading: boolean;
}

/** What the language model made of the numbers. */
export function BestTimeView({ post, onSelectSlot, onRefresh, isLoading }: BestTimeViewProps) {
  // One platform at a time: opening a section closes the one before, and clicking the open one
  // sets this to null.
  const [opened, setOpened] = useState<SchedulerPlatform | null>(null);
  // Without usable advice nothing is rendered, the button for a new analysis included, so the
  // first analysis has to be started from elsewhere.
  const result = readAdvice(post.bestTimeResult);
  if (!result) return null;
  // The posting order is listed only from two entries on, as a single one has no order. An offset
  // of 3 prints " (+3h)" and 0 prints nothing. Unlike the sections, this list isn't narrowed to
  // enabled platforms, and an unknown platform is printed by its name without a mark.
  const { summary, dataQualityNote, platforms, crossPlatformStrategy, postingOrder } = result;
  return (
    <div className="sd-stack">
      {summary && <Notice>{summary}</Notice>}
      {dataQualityNote && <Notice tone="warning">{dataQualityNote}</Notice>}
      {platforms.map(advice => {
        const { platform } = advice;
        // The advice may name a platform that the app doesn't know or that is switched off in this
        // post. Its section is skipped, but the advice itself stays, so switching the platform on
        // shows it again.
        if (!isKnown(platform) || !post.platforms[platform]?.enabled) return null;
        // Read from the post on every render, so the pill in the header shows the choice even
        // while the section is folded.
        const chosen = post.selectedSlots[platform];
        const isOpen = opened === platform;
        return (
          <section key={platform} className="scheduler-advice">
            <button type="button" aria-expanded={isOpen} onClick={() => setOpened(isOpen ? null : platform)}>
              <Mark platform={platform} />
              <b>{PLATFORM_NAMES[platform]}</b>
              {chosen && <StatusPill tone="accent">{slotText(chosen)}</StatusPill>}
              <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
            </button>
            <Collapse show={isOpen} gap={12}>
              <PlatformSlots
                advice={advice}
                platform={platform}
                chosen={chosen}
                onSelect={slot => onSelectSlot(platform, slot)}
              />
            </Collapse>
          </section>
        );
      })}
      {crossPlatformStrategy && (
        <p className="sd-hint">
          <b>{t('Cross-platform:')}</b> {crossPlatformStrategy}
        </p>
      )}
      {postingOrder.length > 1 && (
        <div>
          <h4 className="ui-label">{t('Recommended posting order')}</h4>
          <ol className="scheduler-order">
            {postingOrder.map(({ platform, offsetHours, rationale }) => (
              <li key={platform}>
                {isKnown(platform) && <Mark platform={platform} size={18} />} {platform}
                {offsetHours > 0 && ` (+${offsetHours}h)`}
                {rationale && `: ${rationale}`}
              </li>
            ))}
          </ol>
        </div>
      )}
      <button type="button" className="ui-btn-secondary" disabled={isLoading} onClick={onRefresh}>
        {isLoading ? t('Refreshing…') : t('Re-analyze with latest data')}
      </button>
    </div>
  );
}
