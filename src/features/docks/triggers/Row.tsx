/*
 * Lays out one row of the webhook or event list: a switch, a button that opens it, extra tools, a
 * delete button and an area that folds. It keeps no state of its own. Whether it is on or open
 * comes from the parent, and clicks only call back, which lets the parent keep a single row open.
 */
import type { ReactNode } from 'react';
import { DeleteButton, Switch } from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { t } from '../../../i18n/index.ts';

interface RowProps {
  isOn: boolean;
  /**
   * Receives the wanted state, unlike onToggle, which leaves it to the parent to turn the present
   * one round.
   */
  onSwitch: (on: boolean) => void;
  /** Of the switch, and of the button that opens the row. */
  switchTitle: string;
  title: string;
  name: ReactNode;
  detail: ReactNode;
  icon?: ReactNode;
  isOpen: boolean;
  /**
   * Called by the line itself and by the Done button. Done sits in the folding area, so from there
   * it closes the row.
   */
  onToggle: () => void;
  tools?: ReactNode;
  confirmDelete: string;
  onDelete: () => void;
  children: ReactNode;
}

/** An action or an event: one line that opens. */
export function Row(props: RowProps) {
  const { isOn, onSwitch, switchTitle, title, name, detail, icon, isOpen, onToggle, tools } = props;
  // React leaves an attribute out when it is undefined but writes data-open="false" for false, and
  // a style that asks only whether the attribute is there would then match closed rows too.
  return (
    <li className="sd-well trigger-row" data-open={isOpen || undefined}>
      <div>
        <Switch checked={isOn} onChange={onSwitch} title={switchTitle} ariaLabel={switchTitle} />
        <button
          type="button"
          className="trigger-open"
          title={title}
          aria-expanded={isOpen}
          onClick={onToggle}
        >
          {icon}
          <span>
            <strong>{name}</strong>
            <small>{detail}</small>
          </span>
        </button>
        {tools}
        <DeleteButton
          small
          title={t('Delete')}
          confirmTitle={props.confirmDelete}
          onConfirm={props.onDelete}
        />
      </div>
      <Collapse show={isOpen}>
        <div className="sd-stack trigger-fields">
          {props.children}
          <div className="sd-line">
            <button type="button" className="ui-btn-secondary ui-btn-sm" onClick={onToggle}>
              {t('Done')}
            </button>
          </div>
        </div>
      </Collapse>
    </li>
  );
}
