import { useState } from 'react';
import { replyToSave, usualReply } from '#shared/settings/usualWords.ts';
import { viewerWords } from '../../i18n/index.ts';

/** A reply as viewers read it, and its box. */
export function useReply(saved: string, save: (reply: string) => void) {
  const [typed, setTyped] = useState('');
  const said = usualReply(saved, viewerWords);
  return {
    said,
    box: {
      // Whoever writes English may pass the usual wording on the way: it isn't translated under their hands.
      value: typed === saved ? typed : said,
      onChange(text: string) {
        setTyped(text);
        save(replyToSave(text, viewerWords));
      },
    },
  };
}
