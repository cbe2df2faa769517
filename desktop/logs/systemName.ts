/*
 * Joins the system's name and release; a platform outside NAMES keeps Node's identifier.
 */
import { release } from 'node:os';

const NAMES: Partial<Record<NodeJS.Platform, string>> = { win32: 'Windows', darwin: 'macOS', linux: 'Linux' };

/** "Windows 10.0.26100". */
export const systemName = () => `${NAMES[process.platform] ?? process.platform} ${release()}`;
