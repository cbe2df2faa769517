import { execFile } from 'node:child_process';
import { join } from 'node:path';
import { promisify } from 'node:util';
import type { TestProject } from 'vitest/node';

const ROOT = join(import.meta.dirname, '..');

/** The folder of a build, which is made by the first test that asks for it. */
export async function built(name: 'app' | 'ground' | 'pseudo') {
  await promisify(execFile)(process.execPath, [join(ROOT, 'scripts', 'build.ts'), name]);
  return join(ROOT, 'out', name === 'app' ? '' : name);
}

/** Whatever is edited from now on belongs to the next run. */
export default function startTests(project: TestProject) {
  const begin = () => {
    process.env.SENDARO_TESTS_SINCE = String(Date.now());
  };
  begin();
  project.onTestsRerun(begin);
}
