const EVERY_MS = 60_000;

const megabytes = (bytes = 0) => Math.round(bytes / 1024 / 1024);

export function memoryRecord(
  { rss, heapUsed, heapTotal, external, arrayBuffers }: NodeJS.MemoryUsage,
  windows: number,
  uptime: number,
) {
  return {
    rssMB: megabytes(rss),
    heapUsedMB: megabytes(heapUsed),
    heapTotalMB: megabytes(heapTotal),
    externalMB: megabytes(external),
    arrayBuffersMB: megabytes(arrayBuffers),
    windows,
    uptimeSec: Math.round(uptime),
  };
}

/** One line a minute, so that a leak shows in the log. Answers its stop. */
export function watchMemory(write: (record: ReturnType<typeof memoryRecord>) => void, windows: () => number) {
  const timer = setInterval(() => {
    try {
      write(memoryRecord(process.memoryUsage(), windows(), process.uptime()));
    } catch {
      // The next minute has its own record.
    }
  }, EVERY_MS);
  timer.unref();
  return () => clearInterval(timer);
}
