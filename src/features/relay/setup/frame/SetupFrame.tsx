/*
 * Lays out the parts that the guides share: the frame with its slots, the header, the body of a
 * screen, the footer and small pieces for use inside them. They hold no state; content and
 * handlers come in as props. Flags become data attributes for the stylesheet, with undefined in
 * place of false, since React would otherwise write the attribute with the text "false" and a
 * selector on the bare attribute would still match.
 */
import './frame.css';
import { ArrowLeft, ChevronRight } from 'lucide-react';
import type { ReactNode } from 'react';
import { StatusPill, type StatusPillProps } from '../../../../components/controls/index.ts';
import { t } from '../../../../i18n/index.ts';

interface SetupFrameProps {
  /**
   * Must be unique in the page, so two frames shown at once can't both keep the default 'setup'.
   */
  id?: string;
  label?: string;
  head: ReactNode;
  stepper?: ReactNode;
  footer?: ReactNode;
  children: ReactNode;
}

/** What every screen of the guides stands in. */
export const SetupFrame = ({
  id = 'setup',
  label = t('Setup guide'),
  head,
  stepper,
  footer,
  children,
}: SetupFrameProps) => (
  <section id={id} className="guide" aria-label={label}>
    {head}
    {stepper}
    {children}
    {footer}
  </section>
);

export interface Crumb {
  /** Where it leads back to. */
  label: string;
  /** For a step without a name of its own. */
  title: string;
  onClick: () => void;
}
export interface HeadPick {
  /**
   * Also the React key, so two picks in one header need different words here.
   */
  what: string;
  value: string;
  title: string;
  onClick: () => void;
}
interface SetupHeaderProps {
  title: string;
  /**
   * With a crumb, the title becomes the last entry of a navigation trail and no h2 is drawn, so
   * big has no effect.
   */
  crumb?: Crumb;
  picks?: readonly HeadPick[];
  action?: ReactNode;
  big?: boolean;
}

export const SetupHeader = ({ title, crumb, picks = [], action, big = false }: SetupHeaderProps) => (
  <header className="guide-head">
    {crumb ? (
      <nav className="guide-crumb" aria-label={t('Where you are')}>
        <button type="button" className="ui-btn-ghost ui-btn-sm" onClick={crumb.onClick}>
          <ArrowLeft size={14} aria-hidden="true" />
          {crumb.label}
        </button>
        <ChevronRight size={14} aria-hidden="true" />
        <span aria-current="page">{title}</span>
      </nav>
    ) : (
      <h2 data-big={big || undefined}>{title}</h2>
    )}
    <div className="guide-picks">
      {picks.map(({ what, value, title: hint, onClick }) => (
        <button
          key={what}
          type="button"
          className="ui-btn-secondary ui-btn-sm"
          title={hint}
          onClick={onClick}
        >
          <span className="guide-dim">{what}</span> {value}
          <ChevronRight size={13} aria-hidden="true" />
        </button>
      ))}
      {action}
    </div>
  </header>
);

interface SetupStepBodyProps {
  lead?: ReactNode;
  title: string;
  sub?: ReactNode;
  /**
   * Left out, its column isn't drawn at all, and panelStart does nothing.
   */
  panel?: ReactNode;
  /** Both columns begin at the top, and the panel stays in view. */
  top?: boolean;
  wide?: boolean;
  /** The panel's content begins at its top and takes its whole width. */
  panelStart?: boolean;
  children?: ReactNode;
}

/** One screen: what to do on the left, what to do it with, or what came of it, on the right. */
export const SetupStepBody = ({
  lead,
  title,
  sub,
  panel,
  top = false,
  wide = false,
  panelStart = false,
  children,
}: SetupStepBodyProps) => (
  <div className="guide-body" data-top={top || undefined} data-wide={wide || undefined}>
    <div className="guide-text">
      {lead}
      <h3>{title}</h3>
      {sub && <p className="guide-sub">{sub}</p>}
      {children}
    </div>
    {panel && (
      <div className="guide-panel" data-start={panelStart || undefined}>
        {panel}
      </div>
    )}
  </div>
);

interface SetupFooterProps {
  /**
   * Without it an empty span takes the button's place, so the footer keeps three children for its
   * layout.
   */
  onBack?: () => void;
  hint?: ReactNode;
  children?: ReactNode;
}

export const SetupFooter = ({ onBack, hint, children }: SetupFooterProps) => (
  <footer className="guide-foot">
    {onBack ? (
      <button type="button" className="ui-btn-ghost" onClick={onBack}>
        <ArrowLeft size={15} aria-hidden="true" />
        {t('Back')}
      </button>
    ) : (
      <span />
    )}
    <div className="sd-hint">{hint}</div>
    <div className="guide-picks">{children}</div>
  </footer>
);

export const StepBadge = ({ tone = 'accent', children }: Pick<StatusPillProps, 'tone' | 'children'>) => (
  <StatusPill size="lg" tone={tone}>
    {children}
  </StatusPill>
);

/** Waits for something, or says that it has come. */
export const SetupStatusLine = ({ ok = false, children }: { ok?: boolean; children: ReactNode }) => (
  <p className="guide-status" data-ok={ok || undefined} role="status">
    <i />
    {children}
  </p>
);

/**
 * Rows that are false, null or empty are dropped before numbering, so a conditional step leaves no
 * gap. The CSS counter is set one below start: start 3 resets it to 2, and a stylesheet that
 * counts up on each row then reaches 3 first, in line with the list's own start.
 */
export const NumberedSteps = ({ rows, start = 1 }: { rows: readonly ReactNode[]; start?: number }) => (
  <ol className="sd-steps" start={start} style={{ counterReset: `step ${start - 1}` }}>
    {rows.filter(Boolean).map((row, at) => (
      <li key={at}>{row}</li>
    ))}
  </ol>
);
