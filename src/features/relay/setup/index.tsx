import { Suspense } from 'react';
import { Skeleton } from '../../../components/widgets/index.ts';
import { onDemand } from '../../../services/onDemand.ts';
import type { SetupPageProps } from './SetupPage.tsx';

const loadPage = onDemand('setup', () => import('./SetupPage.tsx'));

/** The set-up guides. They are loaded when they are opened: most days nobody needs them. */
export function SetupGuide(props: SetupPageProps) {
  const Page = loadPage();
  return (
    <Suspense fallback={<Skeleton />}>
      <Page {...props} />
    </Suspense>
  );
}
