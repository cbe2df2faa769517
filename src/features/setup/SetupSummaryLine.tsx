/*
 * Renders one line that names the current setup, worked out from the relay setting, and passes a
 * wish to change it up through `onChange`. In remote mode the button is left out.
 */
import { t } from '../../i18n/index.ts';
import { useSetting } from '../../live/index.tsx';
import { isRemoteMode } from '../../services/address.ts';
import { didCloudSend } from '../account/index.ts';
import { setupSummaryText } from './source.ts';

export function SetupSummaryLine({ onChange }: { onChange: () => void }) {
  const relay = useSetting('relay');
  // The account's relay has a switch of its own.
  const enabled = relay.enabled || (relay.where !== 'pc' && didCloudSend());
  // The copy carries the combined switch, as setupSummaryText names no place while `enabled` is
  // false.
  const text = setupSummaryText({ ...relay, enabled });
  return (
    <span className="begin-summary" title={text}>
      <span>
        {t('Your setup:')} {text}
      </span>
      {!isRemoteMode && (
        <button type="button" className="sd-link" onClick={onChange}>
          {t('Change')}
        </button>
      )}
    </span>
  );
}
