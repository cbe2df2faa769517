const KB = 1024;
const MB = KB * KB;
const GB = MB * KB;

/** "812 B", "40 KB", "3.2 MB", "1.25 GB": as people read sizes, the same in every language. */
export function byteSize(bytes: number) {
  if (bytes < KB) return `${bytes} B`;
  if (bytes < MB) return `${Math.round(bytes / KB)} KB`;
  if (bytes < GB) return `${(bytes / MB).toFixed(1)} MB`;
  return `${(bytes / GB).toFixed(2)} GB`;
}
