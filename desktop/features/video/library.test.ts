import { execFileSync } from 'node:child_process';
import { mkdirSync, readdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { afterEach, beforeEach, describe, expect, test } from 'vitest';
import { USUAL_OUTPUT } from '#shared/relay/output.ts';
import type { RelayVideo } from '#shared/settings/signIns.ts';
import { canStream, FFMPEG } from '../../../test/services/streamer.ts';
import { newUserData, storeIn } from '../../../test/store.ts';
import { until } from '../../../test/until.ts';
import { createPrograms } from '../../lib/programs.ts';
import type { Store } from '../../store/index.ts';
import { createLibrary, type Library } from './library.ts';
import { checkTrim } from './trims.ts';

test.each([
  [{ trimIn: 3.04 }, 60, { trimIn: 3, trimOut: 0 }],
  [{ trimOut: 60 }, 60, { trimIn: 0, trimOut: 0 }],
  [{ trimIn: 3.1, trimOut: 5.1 }, 60, { trimIn: 3.1, trimOut: 5.1 }],
  [{ trimIn: 10, trimOut: 11.5 }, 60, 'between the start and the end'],
  [{ trimIn: 59 }, 60, '2 seconds of the video'],
  [{ trimIn: 61 }, 60, 'past the end'],
  [{ trimIn: 61 }, 0, { trimIn: 61, trimOut: 0 }],
])('%o of %i seconds gives %o', (wanted, seconds, expected) => {
  if (typeof expected === 'string') expect(() => checkTrim(wanted, seconds)).toThrow(expected);
  else expect(checkTrim(wanted, seconds)).toEqual(expected);
});

describe.skipIf(!canStream)('the library', () => {
  const data = newUserData();
  const folder = join(data.userData, 'videos');
  const song = join(data.userData, 'Song.mp3');
  const programs = createPrograms();
  let store: Store;
  let library: Library;
  let inUse: string[];
  let removed: string[];

  const entry = (id: string, fields: Partial<RelayVideo>) => ({ id, name: id, ...fields });

  beforeEach(() => {
    mkdirSync(join(folder, 'imports'), { recursive: true });
    execFileSync('ffmpeg', ['-y', '-v', 'error', '-f', 'lavfi', '-i', 'sine=d=3', song]);
    store = storeIn(data.userData);
    store.init();
    [inUse, removed] = [[], []];
    library = createLibrary({
      tools: { programs, ffmpeg: () => FFMPEG },
      folder,
      store,
      target: () => ({ ...USUAL_OUTPUT, width: 160, height: 90 }),
      mostKbps: () => null,
      neededSound: () => null,
      isInUse: ({ id }) => inUse.includes(id),
      t: (text, values) => text.replace('{max}', String(values?.max)),
      publish: () => {},
      onRemoved: id => removed.push(id),
    });
  });
  afterEach(async () => {
    await library.stop();
    await programs.stopAll();
    store.close();
    data.remove();
  });
  const settled = () =>
    until(() => library.all().every(one => library.isReady(one) || library.job(one.id)?.state === 'error'));

  test('after a crash it goes on, and nothing half made stays', async () => {
    for (const name of ['0123456789ab-17.mp4', '0123456789ab-18.mp4.cover.png', 'playlist-1-2-3.txt']) {
      writeFileSync(join(folder, name), '');
    }
    for (const name of ['half.part', 'only copy.mp4']) writeFileSync(join(folder, 'imports', name), '');
    store.setRelayVideos([
      entry('half', { source: song, file: join(folder, 'gone.mp4') }),
      entry('linked', { imported: true }),
    ]);
    await library.start();
    await settled();
    expect(library.job('linked')).toMatchObject({
      state: 'error',
      error: expect.stringContaining('cut off'),
    });
    expect(readdirSync(folder)).toEqual([expect.stringMatching(/^half-\d+\.mp4$/), 'imports']);
    expect(readdirSync(join(folder, 'imports'))).toEqual(['only copy.mp4']);
  });

  test('one that plays stays as it is, and removing one leaves the streamer’s own file', async () => {
    const [id = ''] = await library.addFiles([song]);
    await settled();
    inUse = [id];
    expect(() => library.remove(id)).toThrow('End the stream first');
    expect(() => library.update(id, { trimIn: 1 })).toThrow('Trim it after the stream');
    inUse = [];
    library.update(id, { name: ' Tune ', trimIn: 0.5 });
    expect(library.view(library.find(id)!)).toMatchObject({
      name: 'Tune',
      playSeconds: expect.closeTo(2.5, 1),
      audio: true,
    });
    library.remove(id);
    expect([library.all(), removed]).toEqual([[], [id]]);
    await expect.poll(() => readdirSync(folder)).toEqual(['imports']);
    expect(readdirSync(data.userData)).toContain('Song.mp3');
    await expect(library.addFiles(Array(51).fill(song))).rejects.toThrow('up to 50 videos');
  });

  test('one that is removed while it is made ready leaves nothing', async () => {
    const [id = ''] = await library.addFiles([song]);
    library.remove(id);
    await library.stop();
    expect(readdirSync(folder)).toEqual(['imports']);
  });
});
