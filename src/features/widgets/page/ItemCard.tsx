import './items.css';
import { type ReactNode, useEffect, useRef } from 'react';
import {
  EditToggle,
  StatusPill,
  type StatusPillProps,
  Switch,
  type SwitchProps,
} from '../../../components/controls/index.ts';
import { Collapse } from '../../../components/motion/index.ts';
import { sayAgain } from '../../../services/say.ts';

interface ItemCardProps {
  title: string;
  state: Pick<StatusPillProps, 'tone' | 'icon' | 'children'>;
  toggle?: Pick<SwitchProps, 'checked' | 'onChange' | 'title'>;
  /** The value that it is about, and the buttons that move it. */
  value: ReactNode;
  tools?: ReactNode;
  isOpen: boolean;
  onToggle: () => void;
  /** Always there, under the value. */
  foot?: ReactNode;
  /** How it stands, in words that a press on one of its buttons changes: they are read out. */
  standing: string;
  /** Its fields, while it is open. */
  children: ReactNode;
}

function useHeardPress(standing: string) {
  const card = useRef<HTMLLIElement>(null);
  const last = useRef(standing);
  useEffect(() => {
    if (standing !== last.current && card.current?.querySelector('button:focus')) sayAgain(standing);
    last.current = standing;
  }, [standing]);
  return card;
}

/** One of the things that a page lists, such as a goal: how it stands, and what can be changed about it. */
export const ItemCard = ({
  title,
  state,
  toggle,
  value,
  tools,
  isOpen,
  onToggle,
  foot,
  standing,
  children,
}: ItemCardProps) => (
  <li ref={useHeardPress(standing)} className="sd-well">
    <div className="item-head">
      <b title={title} dir="auto" data-usage-ignore>
        {title}
      </b>
      <StatusPill {...state} />
      {toggle && <Switch {...toggle} ariaLabel={toggle.title} />}
    </div>
    <div className="item-value">
      <span>{value}</span>
      {tools}
      <EditToggle open={isOpen} onClick={onToggle} />
    </div>
    {foot}
    <Collapse show={isOpen} gap={14} className="sd-stack">
      {children}
    </Collapse>
  </li>
);
