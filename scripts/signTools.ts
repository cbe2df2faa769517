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

/** Installed copies refuse every update of a release that names another publisher than its certificate does. */
export const nameCheck = ({ publisherName }: Record<string, string>, file: string) =>
  [
    `$name = (Get-AuthenticodeSignature -LiteralPath ${quoted(file)}).SignerCertificate.GetNameInfo('SimpleName', $false)`,
    `if ($name -cne ${quoted(String(publisherName))}) { throw "publisherName in AZURE_SIGNING must be the certificate's name: $name" }`,
  ].join('; ');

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
  const install = [
    // Without it a fresh Windows asks whether it may fetch it, and nobody answers. Where that fails, the module may be there.
    'try { Install-PackageProvider -Name NuGet -MinimumVersion 2.8.5.201 -Force -Scope CurrentUser } catch { $_ }',
    'Install-Module -Name TrustedSigning -MinimumVersion 0.5.0 -Force -Scope CurrentUser',
  ].join('; ');
  const sign = signingLine(
    azure,
    there.map(name => join(to, name)),
  );
  const line = [
    '-NoProfile',
    '-NonInteractive',
    '-Command',
    `$ErrorActionPreference = 'Stop'; ${install}; ${sign}; ${nameCheck(azure, join(to, there[0]!))}`,
  ];
  execFileSync('powershell.exe', line, { stdio: 'inherit' });
  return to;
}
