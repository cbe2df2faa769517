import { askCloudLink, reachService } from '../features/account/cloudLink.ts';
import { createChatSounds, hearsChat } from '../features/chat/sounds/index.ts';
import { createStreamLog, StreamLogContext } from '../features/home/index.ts';
import { followRelay } from '../features/relay/index.ts';
import { PageProvider } from '../live/index.tsx';
import { createWindow } from '../live/window.ts';
import { isRemoteMode } from '../services/address.ts';
import { AppShell } from './AppShell.tsx';
import { createNavigation } from './navigation.ts';

// Another language makes every component anew; the open page and unsaved changes outlive them.
const appWindow = createWindow({
  onChat: createChatSounds({ obsMode: false }),
  mayRest: settings => !hearsChat(settings),
});
const streamLog = createStreamLog(appWindow);
const navigation = createNavigation();
// The website that shows these pages asks for itself.
if (isRemoteMode) followRelay(appWindow);
else {
  reachService();
  appWindow.onFrame('accountSignIn', () => void askCloudLink());
}

export default function App() {
  return (
    <PageProvider page={appWindow}>
      <StreamLogContext value={streamLog}>
        <AppShell navigation={navigation} />
      </StreamLogContext>
    </PageProvider>
  );
}
