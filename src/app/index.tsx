import { createChatSounds } from '../features/chat/sounds/index.ts';
import { PageProvider } from '../live/index.tsx';
import { createWindow } from '../live/window.ts';
import { AppShell } from './AppShell.tsx';
import { createNavigation } from './navigation.ts';

// Another language makes every component anew; the open page and unsaved changes outlive them.
const appWindow = createWindow({ onChat: createChatSounds({ obsMode: false }) });
const navigation = createNavigation();

export default function App() {
  return (
    <PageProvider page={appWindow}>
      <AppShell navigation={navigation} />
    </PageProvider>
  );
}
