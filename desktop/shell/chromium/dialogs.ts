/*
 * Shows questions, error boxes and file pickers for a shell that has no native dialogs. A question
 * becomes a data page in a small Chromium window, and its answer is read back from a variable that
 * the buttons set. Files are picked by the zenity program instead. Boxes still waiting for an
 * answer are kept in a set, so that quitting can wait for them through allRead.
 */
import { execFile } from 'node:child_process';
import { promisify } from 'node:util';
import type { Dialogs, Question } from '../types.ts';
import type { Browser } from './browser.ts';
import { dataPage, escapeHtml } from './pageTexts.ts';

const run = promisify(execFile);

const STYLE = `
  body { margin: 0; padding: 28px; background: #0b1020; color: #e2e8f0; font: 15px/1.5 system-ui, sans-serif }
  h1 { margin: 0 0 10px; font-size: 17px } p { margin: 0 0 12px; white-space: pre-wrap; color: #b6c2d9 }
  footer { margin-top: 20px; display: flex; gap: 10px; justify-content: flex-end }
  button { padding: 9px 16px; border: 0; border-radius: 9px; background: #283353; color: inherit; font: inherit }
  button[autofocus] { background: #7c5cff; color: #fff }`;

/**
 * Clicking a button stores its index in the page's "answer", which starts at -1 for "not yet
 * chosen". The preferred button takes the focus, the first one by default, so Enter chooses it.
 */
const boxPage = ({ title, message, detail = '', buttons, preferred = 0 }: Question) =>
  dataPage(`<title>${escapeHtml(title)}</title><style>${STYLE}</style>
    <h1>${escapeHtml(message)}</h1><p>${escapeHtml(detail)}</p><footer>${buttons
      .map(
        (label, index) =>
          `<button onclick="answer = ${index}" ${index === preferred ? 'autofocus' : ''}>${escapeHtml(label)}</button>`,
      )
      .join('')}</footer><script>var answer = -1</script>`);

/** Boxes are small windows of Chromium. Without a display nobody can answer, so they count as dismissed. */
export function createDialogs(browser: () => Browser, headless: boolean) {
  const open = new Set<Promise<unknown>>();

  async function show(box: Question) {
    // Without a cancel index, a dismissed box counts as its first button.
    const dismissed = box.cancel ?? 0;
    if (headless) return dismissed;
    const page = await browser().openPage(boxPage(box));
    const devtools = await page.context().newCDPSession(page);
    const { windowId } = await devtools.send('Browser.getWindowForTarget');
    await devtools.send('Browser.setWindowBounds', { windowId, bounds: { width: 560, height: 300 } });
    try {
      // The index is wrapped in an array because waitForFunction waits for a truthy value: a bare
      // 0 from the first button would keep it waiting, [0] ends it. A timeout of 0 means no limit.
      // Closing the window by hand makes the wait throw, which leads to the dismissed answer.
      const answer = await page.waitForFunction('answer >= 0 && [answer]', null, { timeout: 0 });
      const [chosen] = (await answer.jsonValue()) as [number];
      await page.close();
      return chosen;
    } catch {
      return dismissed;
    }
  }

  function ask(box: Question) {
    const answer = show(box);
    // The set holds a version that can't reject, so one failed box doesn't end the wait for the
    // others. The caller still gets the original promise with its error.
    const done = answer.catch(() => {}).finally(() => open.delete(done));
    open.add(done);
    return answer;
  }

  const dialogs: Dialogs = {
    ask,
    showError(title, text) {
      console.error(`${title}\n${text}`);
      // The first line becomes the heading and the others the detail: "Failed\nDisk full\nTry
      // again" gives "Failed" above "Disk full\nTry again".
      const [message = '', ...rest] = text.split('\n');
      const box: Question = {
        kind: 'error',
        title,
        message,
        detail: rest.join('\n').trim(),
        buttons: ['OK'],
      };
      ask(box).catch(() => {});
    },
    // Answers the chosen paths, an empty list after "Cancel", or null when the picker itself
    // failed. Callers must keep the last two apart.
    async pickFiles({ title = '', folder, many, startIn, filters = [] }) {
      // One path per line comes back, which the split below relies on. A filter "Images" with png
      // and jpg is passed as "Images | *.png *.jpg".
      const args = [
        '--file-selection',
        `--title=${title}`,
        '--separator=\n',
        ...(folder ? ['--directory'] : []),
        ...(many ? ['--multiple'] : []),
        ...(startIn ? [`--filename=${startIn}/`] : []),
        ...filters.map(({ name, extensions }) => {
          return `--file-filter=${name} | ${extensions.map(one => `*.${one}`).join(' ')}`;
        }),
      ];
      try {
        const { stdout } = await run('zenity', args);
        return stdout.split('\n').filter(Boolean);
      } catch (error) {
        // 1 is its answer to "Cancel"; anything else means that no picker could be shown.
        return (error as { code?: unknown }).code === 1 ? [] : null;
      }
    },
  };

  return {
    ...dialogs,
    /** An error box is still read while the app already quits. */
    allRead: () => Promise.all(open),
  };
}
