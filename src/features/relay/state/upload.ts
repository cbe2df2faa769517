import { APP_BASE } from '../../../services/address.ts';
import { appAnsweredText, appNotRunningText } from '../../../services/api.ts';

/** A clip on its way to the relay, or why it wasn't taken. */
export type ClipUpload =
  { state: 'uploading'; progress: number; name: string } | { state: 'error'; error: string };

interface Deps {
  file: File;
  /** From 0 to 1. */
  onProgress: (progress: number) => void;
  /** What to say when it is too big for whoever takes it. */
  tooBig: string;
}
type Outcome = { ok: true; answer: Record<string, unknown> } | { ok: false; error: string };

const TOO_LARGE = 413;

function read(text: string): Record<string, unknown> | null {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
}

/** Sends a clip to the relay. `fetch` would not say how far it is. */
export const sendClip = ({ file, onProgress, tooBig }: Deps) =>
  new Promise<Outcome>(resolve => {
    const request = new XMLHttpRequest();
    request.open('POST', `${APP_BASE}/api/relay/brb`);
    request.setRequestHeader('content-type', 'application/octet-stream');
    request.setRequestHeader('x-filename', encodeURIComponent(file.name || 'brb'));
    request.upload.onprogress = ({ lengthComputable, loaded, total }) =>
      lengthComputable && onProgress(loaded / total);
    request.onerror = () => resolve({ ok: false, error: appNotRunningText() });
    request.onload = () => {
      const { status, responseText } = request;
      const answer = read(responseText);
      if (answer && !answer.error && status >= 200 && status < 300) return resolve({ ok: true, answer });
      const told = typeof answer?.error === 'string' ? answer.error : '';
      resolve({ ok: false, error: told || (status === TOO_LARGE ? tooBig : appAnsweredText(status)) });
    };
    request.send(file);
  });
