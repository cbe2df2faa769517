import { LogoMark } from '../components/motion/index.ts';
import { Frame } from './Frame.tsx';
import { PageProvider } from './state/index.tsx';
import { createWindow } from './state/window.ts';

// Another language makes every component anew; what the page knows outlives them.
const appWindow = createWindow();

export default function App() {
  return (
    <PageProvider page={appWindow}>
      <Frame
        rail={null}
        topBar={null}
        page={
          <h1 aria-label="Sendaro">
            <LogoMark size={96} />
          </h1>
        }
      />
    </PageProvider>
  );
}
