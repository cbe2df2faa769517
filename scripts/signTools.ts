import { execFileSync } from 'node:child_process';
import { copyFileSync, existsSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';

const quoted = (text: string) => `'${text.replaceAll("'", "''")}'`;

/** What Azure's module for PowerShell is told; the release signs the app itself with the same certificate. */
export function signingLine(azure: Record<string, string>, files: readonly string[]) {
  const options = {
    Endpoint: azure.endpoint,
    CertificateProfileName: azure.certificateProfileName,
    CodeSigningAccountName: azure.codeSigningAccountName,
    FileDigest: 'SHA256',
    TimestampRfc3161: 'http://timestamp.acs.microsoft.com',
    TimestampDigest: 'SHA256',
    Files: files.join(','),
  };
  const words = Object.entries(options).map(([name, value]) => `-${name} ${quoted(String(value))}`);
  return `Invoke-TrustedSigning ${words.join(' ')}`;
}

/** Signed copies of the programs: where Smart App Control is on, Windows starts no unsigned ones. */
export function signTools(
  from: string,
  programs: readonly string[],
  to: string,
  azure: Record<string, string>,
) {
  const there = programs.filter(name => existsSync(join(from, name)));
  if (there.length === 0) return from;
  mkdirSync(to, { recursive: true });
  for (const name of there) copyFileSync(join(from, name), join(to, name));
  const install = 'Install-Module -Name TrustedSigning -MinimumVersion 0.5.0 -Force -Scope CurrentUser';
  const sign = signingLine(
    azure,
    there.map(name => join(to, name)),
  );
  const line = [
    '-NoProfile',
    '-NonInteractive',
    '-Command',
    `$ErrorActionPreference = 'Stop'; ${install}; ${sign}`,
  ];
  execFileSync('powershell.exe', line, { stdio: 'inherit' });
  return to;
}
