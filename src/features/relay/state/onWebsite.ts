import type { FullRelayStatus } from '#shared/contract/relay.ts';
import type { AppWindow } from '../../../live/editing.ts';
import { RELAYS } from './useRelay.ts';

/** What pages ask of the relay's settings. The switch is that of this PC: the cloud's is another one. */
const settingsOf = (status: FullRelayStatus) => {
  const { where, enabled, ingestSource, ingestApp, phoneApp = '', protection } = status;
  return { where, enabled: where === 'pc' && enabled, ingestSource, ingestApp, phoneApp, protection };
};

/** The service's website is sent no settings of the relay. How the PC sends its stream, its status tells. */
export function followRelay(page: AppWindow) {
  for (const { status } of Object.values(RELAYS)) {
    let last: FullRelayStatus | null = null;
    status.subscribe(() => {
      const { value } = status.now();
      // One that is asked again still holds how things were when it was asked last.
      if (value && value !== last) page.takeRelay(settingsOf(value));
      last = value;
    });
  }
  const ask = () => void RELAYS.cloud.status.ask();
  page.askWhenConnected(ask);
  // The PC may send from elsewhere by now.
  page.onFrame('settings', ask);
}
