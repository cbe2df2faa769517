/*
 * Draws a few translated texts once the language is known, or after three seconds if the bootstrap
 * has not settled by then. The socket handlers are registered before the event stream opens, and
 * settings that arrive later run the same bootstrap again.
 */
import { useState } from 'react';
import { createRoot } from 'react-dom/client';
import { languageBootstrap } from '../../src/boot/language.ts';
import { t, tp, viewerWords } from '../../src/i18n/index.ts';
import { LanguageRoot } from '../../src/i18n/LanguageRoot.tsx';
import { openEventStream } from '../../src/services/eventStream.ts';
import { tagSockets } from '../../src/services/taggedSocket.ts';

let made = 0;

function Texts() {
  // The initializer runs once per mount, so a higher number means that the texts were mounted
  // anew, not just redrawn.
  const [number] = useState(() => ++made);
  return (
    <p>
      {t('Go live')}, {t('Save')}, {t('Stream [rail]')}, {tp(1, 'one', '{count} viewers')} ({number})
    </p>
  );
}

Object.assign(window, { viewerWords });
tagSockets({ onSettings: languageBootstrap, onHello: () => {} });
openEventStream();
await Promise.race([languageBootstrap(), new Promise(resolve => setTimeout(resolve, 3000))]);
createRoot(document.getElementById('root')!).render(
  <LanguageRoot>
    <Texts />
  </LanguageRoot>,
);
