import { Component, type ErrorInfo, type ReactNode } from 'react';
import { isChunkFailure } from '../services/chunks.ts';
import { reportCrash } from '../services/crashReports.ts';
import { isOverlayPage } from '../services/pageAddress.ts';
import { FailureNotice } from './FailureNotice.tsx';
import { Recovery } from './LoadedPage.tsx';

interface State {
  failure: { error: unknown } | null;
  recoverAttempt: number;
}

/**
 * Puts a broken page back a few times in its life, after growing waits. Nobody stands beside an overlay to
 * reload it.
 */
export class ErrorBoundary extends Component<{ children: ReactNode }, State> {
  override state: State = { failure: null, recoverAttempt: 0 };
  private timer: ReturnType<typeof setTimeout> | undefined;

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    console.error('[overlay] unhandled render error:', error, componentStack);
    reportCrash({
      kind: 'reactErrorBoundary',
      message: String((error as Error | null)?.message ?? error),
      stack: (error as Error | null)?.stack ?? null,
      componentStack: componentStack ?? null,
      source: 'ErrorBoundary',
    });

    const { recoverAttempt } = this.state;
    if (recoverAttempt >= (isOverlayPage() ? 3 : 2)) return;
    clearTimeout(this.timer);
    this.timer = setTimeout(
      () => this.setState({ failure: null, recoverAttempt: recoverAttempt + 1 }),
      1500 * 2 ** recoverAttempt,
    );
  }

  override componentWillUnmount() {
    clearTimeout(this.timer);
  }

  override render() {
    const { failure, recoverAttempt } = this.state;
    if (failure) return <FailureNotice lost={isChunkFailure(failure.error)} />;
    return <Recovery value={recoverAttempt}>{this.props.children}</Recovery>;
  }
}
