/*
 * Merges two sources into one card: the items of the last check, and needs that came up outside
 * it. Needs that the check already covers are dropped, the rest stand above the check's problems,
 * and items of level info wait in a fold as reminders. The buttons of an item report an action
 * name through onAction, with "hide:" and the id for hiding one and "show-hidden" for bringing
 * them back. The card itself keeps no more than whether the fold is open.
 */
import './relay.css';
import { ChevronDown, RefreshCw } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import { relayPlatformLabel } from '#shared/relay/presets.ts';
import type { RelayCheckItem } from '#shared/relay/rules/index.ts';
import { SectionCard } from '../../components/controls/index.ts';
import { BusyIcon, Collapse } from '../../components/motion/index.ts';
import { CheckRow } from '../../components/widgets/index.ts';
import { t, tp } from '../../i18n/index.ts';
import { appNotRunningText } from '../../services/api.ts';
import type { Need } from './wording/needs.ts';

/** In place of what the item itself says and does, for the one about having no platform. */
export interface NoPlatformAction {
  label: string;
  /**
   * Takes the place of the item's own detail; when missing, the item's detail stays.
   */
  detail?: string;
  /**
   * Works together with isBusy: either one disables the button.
   */
  disabled?: boolean;
  onClick: () => void;
}

interface Actions {
  /**
   * Disables the buttons of the items and "Show again". "Check again" follows isChecking instead.
   */
  isBusy: boolean;
  /** The program that the streamer streams with. */
  sender: string;
  /** Missing where nothing can be done on this page. */
  onAction?: (action: string) => void;
  /** Whether it can be done here; missing for all. */
  canAct?: (action: string) => boolean;
  /**
   * Reaches the item with the id "none"; other items ignore it.
   */
  onNoPlatform?: NoPlatformAction;
}

/**
 * An action that isn't in this table gives undefined, and the item then shows no button for it.
 * The table is built on each call, so t runs while rendering.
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
 * One row with up to three buttons, each with its own condition: the item's action, the
 * replacement for having no platform, and hiding. An item that meets several conditions shows
 * several buttons.
 */
function Item({ item, isBusy, sender, onAction, canAct, onNoPlatform }: Actions & { item: RelayCheckItem }) {
  const { id, level, title, detail, action, hideable } = item;
  const own = id === 'none' ? onNoPlatform : undefined;
  // Without canAct every action counts as possible. With the action "enable" and a canAct that
  // answers false, the label is false and the button is left out.
  const label = action && onAction && (canAct?.(action) ?? true) && actionLabel(action, sender);
  return (
    <CheckRow level={level} title={title} detail={own?.detail ?? detail}>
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
    </CheckRow>
  );
}

interface ReadinessCardProps extends Actions {
  /** Null until the first answer, and after a failure. */
  check: { items: readonly RelayCheckItem[]; hidden?: readonly string[] } | null;
  /** What has come up since it was asked for. */
  needs?: readonly Need[];
  /** Tells of YouTube, in place of its need. */
  youtube?: ReactNode;
  /** Shows where a platform is mended. */
  onPlatform?: (platform: string) => void;
  /**
   * Disables "Check again", and shows "Checking…" when there is neither a result nor an error.
   */
  isChecking: boolean;
  /**
   * Read when check is null; an empty one means that no reason is known.
   */
  error: string;
  onRecheck: () => void;
  isLive?: boolean;
}

/** What should be put right before going live, the most urgent first. */
export function ReadinessCard(props: ReadinessCardProps) {
  const {
    check,
    needs = [],
    youtube,
    onPlatform,
    isChecking,
    error,
    onRecheck,
    isLive = false,
    ...actions
  } = props;
  // Reminders start folded away.
  const [isOpen, setOpen] = useState(false);
  const items = check?.items ?? [];
  // Whatever isn't info counts as a problem. Nothing is sorted here: filter keeps the order in
  // which the items came, so the urgent ones have to come first already.
  const problems = items.filter(({ level }) => level !== 'info');
  const reminders = items.filter(({ level }) => level === 'info');
  // The ids of hidden reminders are just counted, for the line beside "Show again".
  const hidden = check?.hidden?.length ?? 0;
  // Compares with all items, reminders included, so a need is left out even if its twin sits in
  // the closed fold. Before the first answer there are no items, and every need stays.
  const untold = needs.filter(({ id }) => !items.some(item => item.id === id));
  // The youtube node speaks for this need, so its row goes, but untold still counts it. With that
  // need alone and no problems, shown is empty and the list is left out, while untold has one
  // entry and keeps "Nothing to fix." away.
  const shown = youtube ? untold.filter(({ id }) => id !== 'youtube-need') : untold;
  // Needs are listed even while check is null. Below them a result wins over an error, and an
  // error over "Checking…", so an earlier result stays on screen during a new check. The last
  // branch is for no result, no error and no check under way.
  return (
    <SectionCard title={isLive ? t('Stream check') : t('Before you go live')}>
      {youtube}
      {shown.length + problems.length > 0 && (
        <ul className="sd-checks">
          {shown.map(({ id, level, title, detail, platform }) => (
            <CheckRow key={id} level={level} title={title} detail={detail}>
              {platform && onPlatform && (
                <button
                  type="button"
                  className="ui-btn-secondary ui-btn-sm"
                  onClick={() => onPlatform(platform)}
                >
                  {t('Fix {platform}', { platform: t(relayPlatformLabel(platform)) })}
                </button>
              )}
            </CheckRow>
          ))}
          {problems.map(item => (
            <Item key={item.id} item={item} {...actions} />
          ))}
        </ul>
      )}
      {check ? (
        untold.length + problems.length === 0 && (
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
      <Collapse show={isOpen && reminders.length > 0}>
        <ul className="sd-checks">
          {reminders.map(item => (
            <Item key={item.id} item={item} {...actions} />
          ))}
        </ul>
      </Collapse>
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
