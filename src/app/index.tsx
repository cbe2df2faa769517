import { LogoMark } from '../components/motion/index.ts';

export default function App() {
  return (
    <main style={{ display: 'grid', minHeight: '100vh', placeItems: 'center' }}>
      <h1 aria-label="Sendaro">
        <LogoMark size={96} />
      </h1>
    </main>
  );
}
