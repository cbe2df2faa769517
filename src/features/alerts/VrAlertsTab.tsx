/*
 * Connects the settings of the gift cards to their stored section, reading and writing the same
 * key.
 */
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { GiftAlertDock } from './gifts/GiftAlertDock.tsx';

export default function VrAlertsTab() {
  const { updateSetting } = useAppWindow();
  return (
    <GiftAlertDock
      cfg={useSetting('giftAlertOverlay')}
      onChange={section => updateSetting('giftAlertOverlay', section)}
    />
  );
}
