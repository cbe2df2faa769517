/*
 * Loads each dock editor only when it is first wanted, and shows the logo until its code has
 * arrived. The keys of the table are also the names that the tabs and the single docks use to ask
 * for an editor.
 */
import { Suspense } from 'react';
import { LogoMark } from '../../../components/motion/index.ts';
import { onDemand } from '../../../services/onDemand.ts';

/** A dock that shows chat alone needs none of them. */
const EDITORS = {
  vroverlay: onDemand('chatWindowEditor', () => import('./ChatWindowEditor.tsx')),
  alertbox: onDemand('alertBoxEditor', () => import('./AlertBox.tsx')),
  customscenes: onDemand('sceneEditor', () => import('./Scenes.tsx')),
  tiktoklikes: onDemand('likesEditor', () => import('./Likes.tsx')),
  carrousel: onDemand('carrouselEditor', () => import('./Carrousel.tsx')),
  triggers: onDemand('webhookEditor', () => import('../triggers/TriggersDock.tsx')),
};
/**
 * Taken from the table, so adding an entry there widens the type by itself.
 */
export type EditorKey = keyof typeof EDITORS;

export function Editor({ editor }: { editor: EditorKey }) {
  // The entry is a function that hands back the component. It has to be the same component at each
  // render, or React would take it for another and mount the editor again.
  const Page = EDITORS[editor]();
  return (
    <Suspense fallback={<LogoMark size={32} />}>
      <Page />
    </Suspense>
  );
}
