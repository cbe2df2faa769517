import { useEffect, useRef, useState } from 'react';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { TestModeButton } from '../controls/index.ts';
import { useAutoSim } from './autoSim.ts';
import { FIRST_DRAFT } from './CustomMessage.tsx';
import { TestModeMenu } from './TestModeMenu.tsx';

/** The lock of all tests, and what it unlocks. */
export function TestMode() {
  const { updateSetting } = useAppWindow();
  const productionMode = useSetting('productionMode');
  const [autoSim, setAutoSim] = useAutoSim(productionMode);
  const [draft, setDraft] = useState(FIRST_DRAFT);
  const place = useRef<HTMLSpanElement>(null);
  const wasPressed = useRef(false);

  function lock(on: boolean) {
    wasPressed.current = true;
    updateSetting('productionMode', on);
  }
  // The button that was pressed gives way to the other one, which takes the focus over.
  // biome-ignore lint/correctness/useExhaustiveDependencies: with each change of the lock.
  useEffect(() => {
    if (wasPressed.current) place.current?.querySelector('button')?.focus();
    wasPressed.current = false;
  }, [productionMode]);

  return (
    <span ref={place} className="test-place">
      {productionMode ? (
        <TestModeButton settings={{ productionMode }} update={(_, on) => lock(on)} />
      ) : (
        <TestModeMenu
          autoSim={autoSim}
          setAutoSim={setAutoSim}
          draft={draft}
          setDraft={setDraft}
          onLock={() => lock(true)}
        />
      )}
    </span>
  );
}
