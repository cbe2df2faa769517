import { own, toText } from '#shared/settings/rules.ts';
import { t } from '../../i18n/index.ts';
import { APP_BASE } from '../../services/address.ts';
import { ownHeaders } from '../../services/windowKey.ts';

const nextFrame = () => new Promise(requestAnimationFrame);

/** A picture of the main window. The dialog that asks for it would hide what is broken, and steps aside. */
export async function takeAppScreenshot(): Promise<File> {
  const root = document.documentElement;
  root.dataset.photographed = '';
  try {
    // Drawn with the first, on the screen with the second.
    await nextFrame();
    await nextFrame();
    const answer = await fetch(`${APP_BASE}/api/bug-report/screenshot`, {
      cache: 'no-store',
      headers: ownHeaders(),
    });
    if (!answer.ok) {
      const why = toText(own(await answer.json().catch(() => null), 'error'));
      throw new Error(why || t("It didn't work ({status}).", { status: answer.status }));
    }
    const taken = new Date().toISOString().slice(0, 19).replace(/[T:]/g, '-');
    return new File([await answer.blob()], `sendaro-${taken}.png`, { type: 'image/png' });
  } finally {
    delete root.dataset.photographed;
  }
}
