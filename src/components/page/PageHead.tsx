import './pageHead.css';
import type { ReactNode } from 'react';
import { t } from '../../i18n/index.ts';
import { Notice, NoticeButton, Switch } from '../controls/index.ts';
import type { Standing } from './standing.ts';

interface PageHeadProps {
  standing: Standing;
  /** The switch of all that the page is about. */
  toggle?: {
    /** What a screen reader calls it, such as "Bot on". */
    name: string;
    isOn: boolean;
    turn: (on: boolean) => void;
    /** The button that offers the same while it is off. */
    turnOn?: string;
  };
  /** What the sentence leaves open. */
  hint?: ReactNode;
  /** The one thing to do here while it is on. */
  action?: ReactNode;
  children?: ReactNode;
}

/** Says at the top of a page whether its feature works, what it lacks, and leads on. */
export function PageHead({ standing, toggle, hint, action, children }: PageHeadProps) {
  const { tone, says, lacks } = standing;
  const isOff = toggle?.isOn === false;
  return (
    <section className="ui-card page-head">
      <header>
        {toggle && <Switch checked={toggle.isOn} ariaLabel={toggle.name} onChange={toggle.turn} />}
        <div>
          <h2 className="ui-section-title">
            <span className="sd-dot" data-tone={tone} />
            {says}
          </h2>
          {hint && <p className="sd-hint">{hint}</p>}
        </div>
        {isOff ? (
          <button type="button" className="ui-btn" onClick={() => toggle.turn(true)}>
            {toggle.turnOn ?? t('Turn on')}
          </button>
        ) : (
          action
        )}
      </header>
      {lacks.map(({ says: lack, way }, index) => (
        <Notice
          key={lack}
          tone="warning"
          action={
            way && (
              <NoticeButton isMain={!isOff && index === 0} onClick={way.go}>
                {way.label}
              </NoticeButton>
            )
          }
        >
          {lack}
        </Notice>
      ))}
      {children}
    </section>
  );
}
