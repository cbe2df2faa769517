/** What the stand-in for Edge's read-aloud asks of a program: `EDGE_ACCESS_MODULE` names this file. */
export const clientToken = 'STAND-IN';
export const origin = 'chrome-extension://stand-in';

const STEP_MS = 300_000;
export const requestToken = (time: Date, client: string) =>
  Buffer.from(`${client} ${Math.floor(time.getTime() / STEP_MS)}`)
    .toString('hex')
    .toUpperCase();
