import '../../overlay/page.css';
import { useEffect } from 'react';
import { disposeAlertQueue, getAlertQueue } from './alertBus.ts';
import { AlertBox } from './box/AlertBox.tsx';
import { CustomScenes } from './scenes/CustomScenes.tsx';

/** Everything that pops up, in one source of OBS, where the players take turns. */
export default function AllAlertsOverlay() {
  useEffect(() => {
    getAlertQueue();
    return disposeAlertQueue;
  }, []);
  return (
    <div className="overlay-page">
      <AlertBox combined />
      <CustomScenes />
    </div>
  );
}
