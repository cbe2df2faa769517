const PUBLISHES = /\[RTMP\] \[conn ([^\]]+)\] is publishing to path/;
const CLOSED = /\[RTMP\] \[conn ([^\]]+)\] closed: (.*)$/;

/** Reads the log, and tells of each line whether somebody who streamed in hung up by themselves. */
export function createHangUps() {
  const publishing = new Set<string>();
  return (line: string) => {
    const name = PUBLISHES.exec(line)?.[1];
    if (name) publishing.add(name);
    const [, gone = '', reason] = CLOSED.exec(line) ?? [];
    // A line that breaks is another matter, and so is one that the media server ends.
    return publishing.delete(gone) && reason === 'EOF';
  };
}
