import './pageHead.css';
import { type ReactNode, useId } from 'react';
import { t } from '../../i18n/index.ts';
import { Switch } from '../controls/index.ts';
import { Lacks } from './Lacks.tsx';
import type { Standing } from './standing.ts';

interface PageHeadProps {
  standing: Standing;
  /** The switch of all that the page is about. */
  toggle?: {
    /** For a screen reader and the search, such as "Bot on"; everybody else reads the sentence. */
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
  const id = useId();
  const { tone, says, lacks } = standing;
  const isOff = toggle?.isOn === false;
  return (
    <section className="ui-card sd-page-head">
      <header>
        {toggle && (
          <>
            <label className="sd-switch-name" htmlFor={id}>
              {toggle.name}
            </label>
            <Switch id={id} checked={toggle.isOn} onChange={toggle.turn} />
          </>
        )}
        <div>
          <h2 className="ui-section-title">
            <span className="sd-dot" data-tone={tone} />
            {says}
          </h2>
          {hint && <p className="sd-hint">{hint}</p>}
        </div>
        {isOff ? (
          <button type="button" className="ui-btn sd-page-head-on" onClick={() => toggle.turn(true)}>
            {toggle.turnOn ?? t('Turn on')}
          </button>
        ) : (
          action
        )}
      </header>
      <Lacks lacks={lacks} />
      {children}
    </section>
  );
}
