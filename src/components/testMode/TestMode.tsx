import { useState } from 'react';
import { useAppWindow, useSetting } from '../../live/index.tsx';
import { APP_BASE } from '../../services/address.ts';
import { postJson } from '../../services/api.ts';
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
  if (productionMode) {
    return <TestModeButton settings={{ productionMode }} update={updateSetting} base={APP_BASE} />;
  }
  return (
    <TestModeMenu
      {...{ autoSim, setAutoSim, draft, setDraft }}
      onLock={() => {
        updateSetting('productionMode', true);
        // The lock counts, whether the test chat could be cleared or not.
        postJson('POST /api/chat/clear');
      }}
    />
  );
}
