/*
 * Draws one kind of news with a toggle for each place that can tell it: e-mail, website, pop-up
 * and the app's own list. The first two come from the account's choices and the last two from this
 * computer's, and each toggle sends a small patch to the matching callback. From both sets
 * together it works out whether a warning is due. Nothing is kept here, not even whether the
 * example is open.
 */
import { ChevronDown, TriangleAlert } from 'lucide-react';
import type { NoticesView } from '#shared/contract/notifications.ts';
import { Notice, TogglePill, withName } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { msg, t } from '../../../i18n/index.ts';
import { type AccountPatch, type AccountPrefs, isPcRowShown, type PcPatch, SCREEN_KINDS } from './choices.ts';
import type { NotifyRow } from './groups.ts';

/**
 * Shown with a button that turns on the app's own notice for this kind.
 */
const NOTHING_TELLS_YOU = msg(
  "With all of these off, nothing tells you: you'd only find out when it stops working.",
);

interface NotificationKindRowProps {
  row: NotifyRow;
  /** Null while the account's choices aren't there. */
  prefs: AccountPrefs | null;
  pc: NoticesView;
  /** Its example shows. */
  open: boolean;
  /**
   * Gets the state that is wanted, not a toggle signal, as the parent holds it.
   */
  onOpen: (open: boolean) => void;
  /**
   * A patch names only what changed, such as `{ email: { [id]: true } }`, so the parent has to
   * merge it into the other choices.
   */
  onAccount: (patch: AccountPatch) => void;
  onPc: (patch: PcPatch) => void;
  flash: boolean;
}

/** One kind of news, with every place where it can be told. */
export function NotificationKindRow({
  row,
  prefs,
  pc,
  open,
  onOpen,
  onAccount,
  onPc,
  flash,
}: NotificationKindRowProps) {
  const { id, title, desc, pcDesc, pcSoloDesc, warn, problem, appOnly, subject, body } = row;
  // Null takes away both toggles of this computer and also rules out the warning about silence.
  const pcKind = isPcRowShown(pc, row.pc) ? row.pc : null;
  const { popups, popup, bell } = pc.prefs;
  // Without the account's choices, the row shrinks to what this computer can do, and its
  // description prefers `pcSoloDesc`.
  const hasEmail = prefs !== null && !appOnly;
  const hasScreen = prefs !== null && SCREEN_KINDS.includes(id);
  // A kind that is missing from the choices counts as off.
  const isMailed = hasEmail && prefs.email[id] === true;
  // `popups` is the main switch. With it off and this kind's own choice on, the toggle shows off
  // and can't be used, while the stored choice stays for when the switch is on again.
  const popsUp = pcKind !== null && popups && popup[pcKind];
  // Only for news of a problem, and only when every place is off: e-mail, website and pop-up off
  // but `bell` on gives no warning. If `warn` applies as well, its text is shown instead of this
  // one.
  const isSilent =
    problem && pcKind && !isMailed && !(hasScreen && prefs.screen[id]) && !popsUp && !bell[pcKind];

  // `flash || undefined` leaves the attribute out altogether when false; React would otherwise
  // write "false" into it, and a selector for its mere presence would match.
  return (
    <li className="notify-row" data-notify-kind={row.pc} data-flash={flash || undefined}>
      <div className="notify-head">
        <b>{t(title)}</b>
        <button
          type="button"
          className="notify-example"
          aria-expanded={open}
          aria-label={withName(open ? t('Hide example') : t('See an example'), t(title))}
          onClick={() => onOpen(!open)}
        >
          {open ? t('Hide example') : t('See an example')}
          <ChevronDown className="sd-chevron" size={13} aria-hidden="true" />
        </button>
      </div>
      <p className="sd-hint">{t((!prefs && pcSoloDesc) || pcDesc || desc)}</p>
      {/* Each row has the same places. */}
      <fieldset className="sd-line" aria-label={t(title)}>
        {hasEmail && (
          <TogglePill
            label={t('Email')}
            checked={isMailed}
            onChange={on => onAccount({ email: { [id]: on } })}
          />
        )}
        {hasScreen && (
          <TogglePill
            label={t('On the website')}
            checked={prefs.screen[id] === true}
            onChange={on => onAccount({ screen: { [id]: on } })}
          />
        )}
        {pcKind && pc.kinds[pcKind].popupAble && (
          <TogglePill
            label={pc.os === 'darwin' ? t('Mac pop-up') : t('Windows pop-up')}
            checked={popsUp}
            disabled={!popups}
            onChange={on => onPc({ popup: { [pcKind]: on } })}
          />
        )}
        {pcKind && (
          <TogglePill
            label={t('In the app')}
            checked={bell[pcKind]}
            onChange={on => onPc({ bell: { [pcKind]: on } })}
          />
        )}
      </fieldset>
      <Collapse show={Boolean((warn && hasEmail && !isMailed) || isSilent)} gap={8}>
        <Notice tone="warning" role="note" icon={<TriangleAlert size={14} aria-hidden="true" />}>
          {warn && hasEmail && !isMailed ? (
            t(warn)
          ) : (
            <>
              {t(NOTHING_TELLS_YOU)}{' '}
              <button
                type="button"
                className="sd-link"
                onClick={() => pcKind && onPc({ bell: { [pcKind]: true } })}
              >
                {t('Turn on In the app')}
              </button>
            </>
          )}
        </Notice>
      </Collapse>
      <Collapse show={open} gap={8}>
        <div className="sd-well notify-sample">
          <span className="sd-hint">
            {appOnly
              ? t('The notice')
              : SCREEN_KINDS.includes(id)
                ? t("The email. On screen it's a short pop-up with the same news.")
                : t('The email')}
          </span>
          <b>{t(subject)}</b>
          <p>{t(body)}</p>
        </div>
      </Collapse>
    </li>
  );
}
