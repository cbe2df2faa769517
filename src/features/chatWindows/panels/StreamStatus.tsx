/*
 * Shows a small tile for each streaming platform, with its logo and a dot for the state of its
 * connection. The states come from the live data and the account names from `useAccounts`, both
 * looked up by platform id. A click only posts the request: the tile itself changes when the live
 * status does.
 */
import { Radio } from 'lucide-react';
import { queryPlatforms } from '#shared/platforms/list.ts';
import type { ConnectionStatus } from '#shared/records.ts';
import { t } from '../../../i18n/index.ts';
import { connectionState } from '../../../live/connectionState.ts';
import { useLive } from '../../../live/index.tsx';
import { useAccounts } from '../../../live/useAccounts.ts';
import { apiPostWithToast } from '../../../services/api.ts';
import { platformDescriptor } from '../../../theme/platforms.ts';
import { Panel } from './Panel.tsx';

/** Those that are connected by hand. */
const SWITCHABLE = ['tiktok', 'kick'];

interface TileProps {
  id: string;
  status: ConnectionStatus | undefined;
  /** Whose chat is read, once somebody has said. */
  account: string | undefined;
}

function Tile({ id, status, account }: TileProps) {
  const { label, color, logo } = platformDescriptor(id);
  // A platform without a status yet gives an undefined `state`, which `connectionState` turns into
  // a word and a tone like any other.
  const { state, error } = status ?? {};
  const { word, tone, isActive: isOn } = connectionState(state);
  // Connecting needs an account to read, disconnecting doesn't. So Kick without an account is
  // disabled while off, but can still be switched off while on.
  const canSwitch = SWITCHABLE.includes(id) && (isOn || Boolean(account));
  const said = t('{platform}: {state}', { platform: label, state: word });
  // Names what a click would do, which is the opposite of the present state, as in the request
  // below.
  const does = canSwitch ? ` (${isOn ? t('click to disconnect') : t('click to connect')})` : '';
  // Put together as state, error, hint: "{platform}: {state}: {error} (click to connect)". It is
  // the tooltip and the accessible name at once, since the tile has no text.
  const title = said + (error ? `: ${error}` : '') + does;
  return (
    <button
      type="button"
      className="status-tile"
      title={title}
      aria-label={title}
      disabled={!canSwitch}
      data-on={isOn || undefined}
      style={{ '--own': color ?? undefined }}
      onClick={() =>
        apiPostWithToast('POST /api/connect/:platform', {
          params: { platform: id },
          body: { action: isOn ? 'disconnect' : 'connect' },
        })
      }
    >
      {logo && <img src={logo} alt="" />}
      <i className="sd-dot" data-tone={tone} />
    </button>
  );
}

/** Where chat comes from just now, and the switches of two platforms. */
export function StreamStatus() {
  // Looked up by id below, so a platform that is missing here still gets its tile.
  const statuses = useLive('statuses');
  const accounts = useAccounts();
  return (
    <Panel name="streamStatus" icon={Radio} title={t('Stream Status')}>
      <div className="status-tiles">
        {queryPlatforms({ kind: 'streaming', order: 'chat' }).map(({ id }) => (
          <Tile key={id} id={id} status={statuses[id]} account={accounts[id]} />
        ))}
      </div>
    </Panel>
  );
}
