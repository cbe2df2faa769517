/*
 * Draws the footer under the three parts of connecting a program, and decides where Back and Next
 * lead. Within the step it moves through setPart; at either end it hands over to onBack or onNext.
 * What holds the streamer up differs: a reason in why blocks the button on parts 1 and 2, while
 * part 3 can be skipped.
 */
import { t } from '../../../../i18n/index.ts';
import { SetupFooter } from '../frame/index.ts';
import type { Part } from '../useParts.ts';

interface ConnectFooterProps {
  part: Part;
  setPart: (part: Part) => void;
  /**
   * Parts count from 1 but the array from 0, so titles[part] is the title of the part that
   * follows: on part 1 it reads the second entry.
   */
  titles: readonly [string, string, string];
  /** The check may be passed without skipping it. */
  ok: boolean;
  /** Why it can't go on yet. */
  why?: string;
  who: string;
  start: string;
  onBack: () => void;
  /**
   * Called without options after a passed check, and with skipped set to true when the streamer
   * goes on without one.
   */
  onNext: (options?: { skipped: boolean }) => void;
}

/** Leads through the three parts of the second step. */
export function ConnectFooter({
  part,
  setPart,
  titles,
  ok,
  why,
  who,
  start,
  onBack,
  onNext,
}: ConnectFooterProps) {
  // From here on why plays no part. The hint then warns of what skipping means, and disappears
  // once ok is true.
  const isLast = part === 3;
  return (
    <SetupFooter
      onBack={() => (part === 1 ? onBack() : setPart((part - 1) as Part))}
      hint={
        isLast
          ? !ok && t('Skip it, and pressing {start} in {who} goes live on your platforms.', { start, who })
          : why
      }
    >
      {!isLast ? (
        <button
          type="button"
          className="ui-btn"
          disabled={Boolean(why)}
          onClick={() => setPart((part + 1) as Part)}
        >
          {t('Next: {step}', { step: titles[part] ?? '' })}
        </button>
      ) : ok ? (
        <button type="button" className="ui-btn" onClick={() => onNext()}>
          {t('Next: go live')}
        </button>
      ) : (
        <button type="button" className="ui-btn-ghost" onClick={() => onNext({ skipped: true })}>
          {t('Skip the check for now')}
        </button>
      )}
    </SetupFooter>
  );
}
