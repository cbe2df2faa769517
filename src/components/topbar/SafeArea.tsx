/*
 * An error boundary: when something below it throws while rendering, it reports the crash, shows a
 * short message instead and mounts the children again after a pause. Automatic attempts are
 * limited; after them the button or a new resetKey brings the part back.
 */
import { Component, type ErrorInfo, Fragment, type ReactNode } from 'react';
import { t } from '../../i18n/index.ts';
import { reportCrash } from '../../services/crashReports.ts';

interface Props {
  /** What the crash report calls this part. */
  name?: string;
  /** Another value puts a broken part back: the streamer went elsewhere. */
  resetKey?: unknown;
  children: ReactNode;
}
interface State {
  /**
   * Wrapped in an object, so that even a thrown null or undefined counts as a failure.
   */
  failure: { error: unknown } | null;
  /**
   * Counts automatic and manual attempts alike. Only a new resetKey sets it back to 0, not an
   * attempt that went well.
   */
  tries: number;
  /** Builds the part anew. */
  round: number;
}

const RETRIES = 2;
const RETRY_MS = 1200;

/** Keeps a part that breaks from taking the window with it, and puts it back. */
export class SafeArea extends Component<Props, State> {
  override state: State = { failure: null, tries: 0, round: 0 };
  private timer: ReturnType<typeof setTimeout> | undefined;

  static getDerivedStateFromError(error: unknown): Partial<State> {
    return { failure: { error } };
  }

  override componentDidCatch(error: unknown, { componentStack }: ErrorInfo) {
    const { name = 'part' } = this.props;
    console.error(`[safe-area] ${name} crashed`, error, componentStack);
    // Anything can be thrown, not just an Error, so both fields may be missing and the report
    // falls back to the value as text.
    const { message, stack } = (error ?? {}) as Partial<Error>;
    reportCrash({
      kind: 'areaCrash',
      message: message || String(error ?? 'unknown error'),
      stack: stack ?? null,
      componentStack: componentStack ?? null,
      source: `${name} of the app`,
    });
    const { tries } = this.state;
    if (tries >= RETRIES) return;
    clearTimeout(this.timer);
    // Waits longer each time: 1200 ms after the first crash, 2400 ms after the second. A third
    // crash finds tries at 2 and schedules nothing.
    this.timer = setTimeout(this.retry, RETRY_MS * (tries + 1));
  }

  override componentDidUpdate({ resetKey }: Props) {
    // Does nothing while the part is well, so a new key alone never remounts the children.
    if (resetKey === this.props.resetKey || !this.state.failure) return;
    clearTimeout(this.timer);
    this.setState({ failure: null, tries: 0 });
  }

  override componentWillUnmount() {
    clearTimeout(this.timer);
  }

  retry = () => {
    clearTimeout(this.timer);
    // The new round becomes the key of the Fragment, so the children start with fresh state.
    this.setState(({ tries, round }) => ({ failure: null, tries: tries + 1, round: round + 1 }));
  };

  override render() {
    const { failure, round } = this.state;
    if (!failure) return <Fragment key={round}>{this.props.children}</Fragment>;
    return (
      <div className="safe-area" role="alert">
        <b>{t("This part didn't load")}</b>
        <p className="sd-hint">
          {t("The rest of the app still works, and your stream isn't affected. We've been told about it.")}
        </p>
        <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={this.retry}>
          {t('Try again')}
        </button>
      </div>
    );
  }
}
