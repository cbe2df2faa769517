/*
 * Turns the connection states of the platforms into at most two warnings, one for lost connections
 * and one for unstable ones. connectionTroubles sorts the live statuses into two lists, and each
 * goes to a Banner together with the function that words a single status. Platforms with the same
 * kind of trouble share one banner, with a dot between them.
 */
import './cards.css';
import { TriangleAlert } from 'lucide-react';
import { Fragment, type ReactNode } from 'react';
import { platformLabel } from '#shared/platforms/list.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import { msg, t, tp } from '../../../i18n/index.ts';
import { useLive } from '../../../live/index.tsx';
import { useChatWindow, useWindowSettings } from '../window/chatWindow.ts';
import { connectionTroubles } from './troubles.ts';

/**
 * A platform gets here only after it was connected once, which is why connecting reads as
 * reconnecting. States without an entry read as disconnected.
 */
const STATES: Readonly<Record<string, string>> = {
  error: msg('{name} error'),
  connecting: msg('{name} reconnecting'),
  reconnecting: msg('{name} reconnecting'),
};

function lostText({ platform, state, error }: ConnectionStatus) {
  const text = t(STATES[state] ?? msg('{name} disconnected'), { name: platformLabel(platform) });
  // The finished text becomes the name in a second one: Kick error with the reason timeout gives
  // Kick error: timeout.
  return error ? t('{name}: {why}', { name: text, why: error }) : text;
}

const unstableText = ({ platform, recentReconnects = 0 }: ConnectionStatus) =>
  t('{name} unstable: {reconnects} in 5m, messages may be lost', {
    name: platformLabel(platform),
    reconnects: tp(recentReconnects, '{count} reconnect', '{count} reconnects'),
  });

interface BannerProps {
  kind: 'lost' | 'unstable';
  statuses: readonly ConnectionStatus[];
  textOf: (status: ConnectionStatus) => string;
}

function Banner({ kind, statuses, textOf }: BannerProps): ReactNode {
  // Leaves no empty element with the role alert on the page.
  if (statuses.length === 0) return null;
  return (
    <div role="alert" className="connection-banner" data-kind={kind}>
      <TriangleAlert size={15} aria-hidden="true" />
      <span>
        {statuses.map((status, index) => (
          <Fragment key={status.platform}>
            {index > 0 && <i> · </i>}
            {textOf(status)}
          </Fragment>
        ))}
      </span>
    </div>
  );
}

/** Whose chat doesn't come any more, or not all of it. */
export function Banners() {
  const { everConnected } = useChatWindow();
  const { platforms } = useWindowSettings().settings;
  const { lost, unstable } = connectionTroubles(useLive('statuses'), everConnected, platforms);
  return (
    <>
      <Banner kind="lost" statuses={lost} textOf={lostText} />
      <Banner kind="unstable" statuses={unstable} textOf={unstableText} />
    </>
  );
}
