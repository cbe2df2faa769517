import { execFile } from 'node:child_process';
import { join } from 'node:path';

/** Only an app that carries an Apple Developer ID may replace itself. */
export function signedWithDeveloperId(executable = process.execPath): Promise<boolean> {
  const bundle = join(executable, '..', '..', '..');
  return new Promise(resolve => {
    const options = { encoding: 'utf8', timeout: 5000 } as const;
    execFile('/usr/bin/codesign', ['-dv', '--verbose=2', bundle], options, (error, _, details) =>
      resolve(!error && details.includes('Authority=Developer ID Application')),
    );
  });
}
