import { AppShell } from './AppShell.tsx';
import { createNavigation } from './navigation.ts';
import { PageProvider } from './state/index.tsx';
import { createWindow } from './state/window.ts';

// Another language makes every component anew; the open page and unsaved changes outlive them.
const appWindow = createWindow();
const navigation = createNavigation();

export default function App() {
  return (
    <PageProvider page={appWindow}>
      <AppShell navigation={navigation} />
    </PageProvider>
  );
}
