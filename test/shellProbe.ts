/** A small program that the shell's tests run under each shell of this machine. It says what happened, line by line. */
import { openShell, type Shell } from '../desktop/shell/index.ts';

/**
 * One JSON pair per line, such as ["held",false], so that a test can read the output line by line.
 * A missing fact is printed as null.
 */
const say = (word: string, fact: unknown = null) => console.log(JSON.stringify([word, fact]));
/**
 * Finds the arguments by the '--', wherever the shell puts it. From [shell, probe, '--', 'seal',
 * 'abc'] the slice starts at probe, two entries are skipped, and the scene is 'seal' with 'abc'
 * given. Without a '--' the scene is empty and nothing runs.
 */
const [, , scene = '', ...given] = process.argv.slice(process.argv.indexOf('--') - 1);

const scenes: Record<string, (shell: Shell) => Promise<unknown>> = {
  /** Stays until it is ended, with a window open. */
  async stay(shell) {
    // All listeners are set before the lock is asked for, so that no event of a second launch or
    // of quitting is missed.
    shell.on('secondLaunch', argv => say('secondLaunch', argv.slice(argv.indexOf('--') + 1)));
    shell.on('resume', () => say('resume'));
    shell.on('beforeQuit', () => say('beforeQuit', shell.windows().length));
    shell.on('willQuit', hold => {
      say('willQuit', shell.windows().length);
      // Quitting has to wait for the promise it is handed. If it doesn't, 'lastWrite' is missing
      // from the output.
      hold(new Promise(resolve => setTimeout(resolve, 50)).then(() => say('lastWrite')));
    });
    // Whoever doesn't get the lock leaves here, before any window is made.
    if (!(await shell.takeLock())) {
      say('handedOver');
      return shell.quit();
    }
    await shell.whenReady();
    await shell.createWindow({ width: 400, height: 300 }).load('data:text/html,<p>here</p>');
    say('open');
  },

  /** Its hidden reader holds the app neither open nor back. */
  async background(shell) {
    shell.on('allWindowsClosed', () => {
      // The count tells whether the hidden reader is still there when the app regards its windows
      // as closed.
      say('allWindowsClosed', shell.windows().length);
      shell.quit();
    });
    shell.on('willQuit', () => say('willQuit', shell.windows().length));
    await shell.whenReady();
    const reader = shell.createWindow({ width: 400, height: 300, hidden: true, inBackground: true });
    // The reader refuses each close, so the close below must leave it undestroyed.
    reader.on('close', event => event.refuse());
    const main = shell.createWindow({ width: 400, height: 300 });
    await Promise.all([reader, main].map(window => window.load('data:text/html,<p>here</p>')));
    reader.close();
    say('held', reader.isDestroyed());
    main.close();
  },

  async seal(shell) {
    await shell.whenReady();
    // Not every shell has an unlock, hence the optional call. There is nothing to open yet, so the
    // list is empty.
    await shell.secrets.unlock?.([]);
    say('sealed', [shell.secrets.available(), shell.secrets.seal(given[0] ?? '')]);
    shell.quit();
  },

  async unseal(shell) {
    await shell.whenReady();
    // Here unlock gets the sealed text itself, before it is opened.
    await shell.secrets.unlock?.(given.slice(0, 1));
    try {
      // A text that can't be opened throws, which is an expected outcome with a word of its own
      // and doesn't fail the scene.
      say('opened', shell.secrets.open(given[0] ?? ''));
    } catch {
      say('refused');
    }
    shell.quit();
  },

  /** The address of a site with the pages that the test expects. */
  async window(shell) {
    const site = given[0] ?? '';
    shell.on('allWindowsClosed', () => {
      say('allWindowsClosed');
      shell.quit();
    });
    await shell.whenReady();
    // Media and fullscreen are granted to the given site alone. The questions about microphone and
    // geolocation below show one permission on each side of this rule.
    shell
      .partition()
      .setPermissionRule(
        (permission, address) => ['media', 'fullscreen'].includes(permission) && address.startsWith(site),
      );
    const window = shell.createWindow({ width: 500, height: 400, title: 'Pinned' });
    // The promise is made before the click that settles it, as are those that follow. A listener
    // set afterwards could miss its event.
    const popUp = new Promise<void>(resolve =>
      window.setPopUpRule(address => {
        say('popUp', address);
        resolve();
      }),
    );
    window.on('loadFailed', ({ code, description }) => code !== -3 && say('loadFailed', [code, description]));
    const refused = new Promise<void>(resolve =>
      window.on('navigate', event => {
        say('navigate', event.address);
        // Other addresses are reported and let through. Only this one is refused.
        if (!event.address.endsWith('/forbidden')) return;
        event.refuse();
        resolve();
      }),
    );
    window.on('titleChange', event => event.refuse());
    const heard = new Promise(resolve => window.on('console', ({ level, text }) => resolve([level, text])));

    const loaded = new Promise(resolve => window.on('loaded', () => resolve(true)));
    // Not awaited at first, so that isLoading is asked while the page is still on its way.
    const loading = window.load(`${site}/page`);
    say('loading', window.isLoading());
    await loading;
    await loaded;
    say('loaded', [window.isLoading(), window.address()]);
    say('console', await heard);
    say('agent', await window.run('navigator.userAgent'));
    say(
      'microphone',
      await window.run("navigator.permissions.query({ name: 'microphone' }).then(p => p.state)"),
    );
    say(
      'places',
      await window.run("navigator.permissions.query({ name: 'geolocation' }).then(p => p.state)"),
    );
    // The page's own script can see secret. The isolated world is asked by typeof, which gives
    // 'undefined' for an unknown name where reading it would throw.
    say('worlds', [await window.run('secret'), await window.run('typeof secret', 'isolated')]);
    // An error in the page has to come back as a rejection with its message. Prints true if it
    // does.
    say(
      'throws',
      await window.run("Promise.reject(new Error('so'))").catch(error => /so/.test(error.message)),
    );
    window.resize(640, 480);
    // The new size may arrive before or after this script starts, so it looks once and then
    // listens. After 20 seconds it gives the width it has, and the output shows the wrong number
    // instead of hanging.
    say(
      'width',
      await window.run(`new Promise(ok => {
        if (innerWidth === 640) return ok(640);
        addEventListener('resize', () => innerWidth === 640 && ok(640));
        setTimeout(() => ok(innerWidth), 20_000);
      })`),
    );
    // Chromium's windows are named after their page.
    const shown = shell.kind === 'chromium' ? await window.run('document.title') : window.title();
    say('title', [window.title(), shown]);
    // Bytes 1 to 3 of every PNG file are the letters PNG.
    say('picture', (await window.capturePng()).subarray(1, 4).toString());

    await window.run("document.querySelector('#popUp').click()");
    await popUp;
    await window.run("document.querySelector('#forbidden').click()");
    await refused;
    // Time enough to leave all the same.
    await window.run('new Promise(ok => setTimeout(ok, 500))');
    say('stayed', window.address());
    // A pushState changes the address without loading a page, and must be told as 'navigated' too.
    const moved = new Promise(resolve => window.on('navigated', resolve));
    await window.run("history.pushState(null, '', '/moved')");
    say('moved', await moved);
    await window.load(`${site}/gone`).catch(() => say('rejected'));

    const gone = new Promise(resolve => window.on('pageGone', ({ reason }) => resolve(reason)));
    // A crashed page may never answer the command, so it isn't awaited, and its failure is
    // swallowed.
    (await window.devtools()).send('Page.crash').catch(() => {});
    say('pageGone', await gone);
    // The same window has to take a new page after the crash.
    await window.load(`${site}/again`);
    say('again', await window.run('secret'));

    // What on returns takes the listener off again. The first close is refused, and the second,
    // after letClose, goes through.
    const letClose = window.on('close', event => event.refuse());
    window.close();
    say('held', window.isDestroyed());
    letClose();
    window.on('closed', () => say('closed', shell.windows().length));
    window.close();
  },

  async partition(shell) {
    const site = given[0] ?? '';
    await shell.whenReady();
    const own = shell.partition('persist:probe');
    own.setIdentity({ userAgent: 'Plain/1.0', languages: 'de' });
    // Listens before the first request, as a cookie can come with its answer.
    const changed = new Promise(resolve => own.onCookieChange(cookie => resolve(cookie.name)));
    const first = await own.fetch(`${site}/echo`, {
      method: 'POST',
      body: 'hello',
      headers: { 'x-own': 'yes' },
    });
    say('first', [first.status, await first.json()]);
    const second = await own.fetch(`${site}/echo`);
    say('second', await second.json());
    const answerTo = async (body: string) => {
      const answer = await own.fetch(`${site}/echo`, { method: 'POST', body });
      return ((await answer.json()) as { body: string }).body;
    };
    // Three requests under way together: each body must come back to the one who sent it, in the
    // order a, b, c.
    say('atOnce', await Promise.all(['a', 'b', 'c'].map(answerTo)));
    say(
      'cookies',
      (await own.cookies({ name: 'visit' })).map(({ value }) => value),
    );
    // The default partition has to be empty of what the probe's own one holds.
    say('elsewhere', await shell.partition().cookies());
    // While it is there: who looks now and then never sees what came and went in between.
    say('changed', await changed);
    await own.clearCookies();
    say('signedOut', await own.cookies());
    await own.fetch(`${site}/echo`);
    await own.clear();
    say('cleared', await own.cookies());

    own.filterRequests(({ type }) => type !== 'image');
    const window = shell.createWindow({ width: 400, height: 300, hidden: true, partition: 'persist:probe' });
    await window.load(`${site}/picture`);
    // An image that was kept from loading has a natural width of 0.
    say('filtered', await window.run("document.querySelector('img').naturalWidth"));
    const devtools = await window.devtools();
    const worker = new Promise(resolve =>
      devtools.onMessage((method, params) => {
        if (method === 'Target.attachedToTarget') resolve((params.targetInfo as { type: string }).type);
      }),
    );
    // Set before the worker is made, with the listener already in place, so that its attachment is
    // heard.
    await devtools.send('Target.setAutoAttach', {
      autoAttach: true,
      waitForDebuggerOnStart: false,
      flatten: true,
    });
    // The timer keeps the worker alive, and void keeps the Worker object from being the script's
    // result.
    await window.run("void new Worker(URL.createObjectURL(new Blob(['setInterval(() => {}, 9999)'])))");
    say('worker', await worker);
    shell.quit();
  },
};

const shell = await openShell({ headless: true });
// The folder is set before a scene starts and reads or writes anything there.
if (process.env.PROBE_FOLDER) shell.paths.setUserData(process.env.PROBE_FOLDER);
// Not awaited: Electron is ready only once this file has been read.
scenes[scene]?.(shell).catch(error => {
  // Any error in a scene ends up as a line of output and an exit code of 1.
  say('failed', String(error?.stack ?? error));
  shell.exit(1);
});
