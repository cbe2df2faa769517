/*
 * Splits the items of the last stream check into problems, which are shown at once, and reminders,
 * which wait in a fold. Both groups go through the same list helper and become rows with a
 * coloured dot, texts and buttons. A press leaves the card as an action name through onAction, and
 * "Check again" calls onRecheck; the parent then passes new props. Without a result, the card
 * shows the error, the running check or a hint about the app.
 */
import './relay.css';
import { ChevronDown, RefreshCw } from 'lucide-react';
import { useState } from 'react';
import type { RelayCheckItem } from '#shared/relay/rules/index.ts';
import { SectionCard } from '../../components/controls/index.ts';
import { BusyIcon, Collapse } from '../../components/motion/index.ts';
import { t, tp } from '../../i18n/index.ts';
import { appNotRunningText } from '../../services/api.ts';

/** In place of what the item itself says and does, for the one about having no platform. */
export interface NoPlatformAction {
  label: string;
  /**
   * When missing, the item's own detail is shown.
   */
  detail?: string;
  /**
   * Disables this button alone, on top of what isBusy does for all buttons of the item.
   */
  disabled?: boolean;
  onClick: () => void;
}

interface Actions {
  /**
   * Blocks the actions of the items and "Show again", but not a new check.
   */
  isBusy: boolean;
  /** The program that the streamer streams with. */
  sender: string;
  /** Missing where nothing can be done on this page. */
  onAction?: (action: string) => void;
  /** Whether it can be done here; missing for all. */
  canAct?: (action: string) => boolean;
  /**
   * Adds a button to the item with the id "none" and can replace its detail; the title stays the
   * item's own.
   */
  onNoPlatform?: NoPlatformAction;
}

/**
 * Tone of the dot for each level. The Record type makes a level without a tone a type error.
 */
const DOTS: Record<RelayCheckItem['level'], string> = { fix: 'danger', warn: 'warning', info: 'accent' };

/**
 * Doubles as the list of actions that get a button: for a name that isn't here the lookup gives
 * undefined, and Item leaves the button out.
 */
const actionLabel = (action: string, sender: string) =>
  ({
    enable: t('Turn on'),
    'point-obs': t('Switch {app} to Sendaro', { app: sender }),
    'plugin-download': t('Get the plugin'),
    'obs-setup': t('Set up OBS'),
    account: t('Open your account'),
  })[action];

/**
 * The label, own and hideable parts are decided separately, so one row can carry more than one
 * button. Hiding sends the id along: an item "x" gives "hide:x".
 */
function Item({ item, isBusy, sender, onAction, canAct, onNoPlatform }: Actions & { item: RelayCheckItem }) {
  const { id, level, title, detail, action, hideable } = item;
  const own = id === 'none' ? onNoPlatform : undefined;
  // Falls back on null and undefined only, so an empty detail in own wins over the item's text and
  // leaves the hint out.
  const more = own?.detail ?? detail;
  // Three things must hold: the item names an action, the page can carry actions out, and canAct
  // doesn't refuse. A missing canAct refuses nothing.
  const label = action && onAction && (canAct?.(action) ?? true) && actionLabel(action, sender);
  return (
    <li className="relay-check">
      <span className="sd-dot" data-tone={DOTS[level]} />
      <div>
        {title}
        {more && <span className="sd-hint">{more}</span>}
      </div>
      {label && (
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          disabled={isBusy}
          onClick={() => onAction(action)}
        >
          {label}
        </button>
      )}
      {own && (
        <button
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          disabled={isBusy || own.disabled}
          onClick={own.onClick}
        >
          {own.label}
        </button>
      )}
      {hideable && onAction && (
        <button
          type="button"
          className="ui-btn-ghost ui-btn-sm"
          disabled={isBusy}
          onClick={() => onAction(`hide:${id}`)}
        >
          {t("Don't show again")}
        </button>
      )}
    </li>
  );
}

interface StreamCheckCardProps extends Actions {
  /** Null until the first answer, and after a failure. */
  check: { items: readonly RelayCheckItem[]; hidden?: readonly string[] } | null;
  /**
   * Matters for the text when there is no result yet; with one, it just disables "Check again" and
   * turns its icon busy.
   */
  isChecking: boolean;
  /**
   * An empty string stands for no error, and the card then looks at isChecking.
   */
  error: string;
  onRecheck: () => void;
  /**
   * Changes the title of the card and nothing else.
   */
  isLive?: boolean;
}

/** What should be put right before going live, the most urgent first. */
export function StreamCheckCard(props: StreamCheckCardProps) {
  // What isn't taken out here is what Item needs; actions is spread into each row as it is.
  const { check, isChecking, error, onRecheck, isLive = false, ...actions } = props;
  // Stays as it was when a new check comes in, so an open fold remains open.
  const [isOpen, setOpen] = useState(false);
  const items = check?.items ?? [];
  // This and the next filter split on the same test, so each item lands in exactly one group, in
  // the order it came.
  const problems = items.filter(({ level }) => level !== 'info');
  const reminders = items.filter(({ level }) => level === 'info');
  // A result without a hidden list counts as 0, and the line with "Show again" is left out.
  const hidden = check?.hidden?.length ?? 0;
  // A plain function that returns markup, not a component, so a render of the card doesn't give
  // React a new component type and remount the rows.
  const list = (some: readonly RelayCheckItem[]) => (
    <ul className="relay-checks">
      {some.map(item => (
        <Item key={item.id} item={item} {...actions} />
      ))}
    </ul>
  );
  // The result is looked at first, so known problems stay readable during a new check. "Nothing to
  // fix." can appear together with reminders, as they don't count as problems. When the last
  // reminder goes, its button goes and Collapse closes, even if isOpen is still true.
  return (
    <SectionCard title={isLive ? t('Stream check') : t('Before you go live')}>
      {check ? (
        problems.length > 0 ? (
          list(problems)
        ) : (
          <p className="relay-tone" data-tone="success">
            {t('Nothing to fix.')}
          </p>
        )
      ) : error ? (
        <p className="relay-tone" data-tone="danger" role="alert">
          {t("Couldn't run the check: {error}", { error })}
        </p>
      ) : isChecking ? (
        <p className="sd-hint">{t('Checking…')}</p>
      ) : (
        <p className="relay-tone" data-tone="danger" role="alert">
          {t("Couldn't run the check.")} {appNotRunningText()}
        </p>
      )}
      <Collapse show={isOpen && reminders.length > 0}>{list(reminders)}</Collapse>
      <div className="sd-line relay-fold">
        {reminders.length > 0 && (
          <button
            type="button"
            className="ui-btn-ghost ui-btn-sm"
            aria-expanded={isOpen}
            onClick={() => setOpen(!isOpen)}
          >
            <ChevronDown className="sd-chevron" size={14} aria-hidden="true" />
            {tp(reminders.length, '{count} reminder', '{count} reminders')}
          </button>
        )}
        <button type="button" className="ui-btn-ghost ui-btn-sm" disabled={isChecking} onClick={onRecheck}>
          <BusyIcon icon={RefreshCw} busy={isChecking} size={13} />
          {t('Check again')}
        </button>
        {hidden > 0 && actions.onAction && (
          <span className="sd-hint">
            {tp(hidden, '{count} reminder hidden.', '{count} reminders hidden.')}{' '}
            <button
              type="button"
              className="sd-link"
              disabled={actions.isBusy}
              onClick={() => actions.onAction?.('show-hidden')}
            >
              {t('Show again')}
            </button>
          </span>
        )}
      </div>
    </SectionCard>
  );
}
