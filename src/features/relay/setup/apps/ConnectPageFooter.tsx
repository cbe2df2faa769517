/*
 * Draws the buttons under a connection page of three parts. Parts 1 and 2 lead to the next part,
 * and part 3 leaves the page, either connected or with the test skipped. The part itself belongs
 * to the page, which passes it in with its setter.
 */
import type { ReactNode } from 'react';
import { t } from '../../../../i18n/index.ts';
import { SetupFooter } from '../frame/index.ts';
import type { Part } from '../useParts.ts';
import type { ConnectPageProps } from './connectPage.ts';

interface ConnectPageFooterProps extends Pick<ConnectPageProps, 'isConnected' | 'onBack' | 'onNext'> {
  part: Part;
  setPart: (part: Part) => void;
  /** Of the first two buttons that lead on. */
  next: readonly [string, string];
  /** Why the first part can't be left yet. */
  why?: string;
  /** What skipping the test means. */
  skipHint: ReactNode;
}

export const ConnectPageFooter = (props: ConnectPageFooterProps) => {
  const { part, setPart, next, why, skipHint, isConnected, onBack, onNext } = props;
  // Part 1 leaves the page, so the subtraction runs only for 2 and 3 and can't reach 0. The cast
  // is needed because arithmetic turns a Part into a plain number.
  const back = () => (part === 1 ? onBack() : setPart((part - 1) as Part));
  // Labels count from 0 and parts from 1: part 1 shows next[0]. A reason in why both disables the
  // button and becomes its tooltip.
  if (part < 3) {
    return (
      <SetupFooter onBack={back}>
        <button
          type="button"
          className="ui-btn"
          disabled={Boolean(why)}
          title={why}
          onClick={() => setPart((part + 1) as Part)}
        >
          {next[part - 1]}
        </button>
      </SetupFooter>
    );
  }
  // onNext is wrapped so that the click event doesn't arrive as its options. Only skipping passes
  // skipped, and the hint about skipping disappears once connected.
  return (
    <SetupFooter onBack={back} hint={!isConnected && skipHint}>
      {isConnected ? (
        <button type="button" className="ui-btn" onClick={() => onNext()}>
          {t('Next: go live')}
        </button>
      ) : (
        <button type="button" className="ui-btn-ghost" onClick={() => onNext({ skipped: true })}>
          {t('Skip the test for now')}
        </button>
      )}
    </SetupFooter>
  );
};
