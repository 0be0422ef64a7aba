const ALARM_SCRIPT = 'onmessage = ({ data: ms }) => setTimeout(() => postMessage(null), ms);';

/**
 * An interval that keeps its pace in a hidden tab, where the page's own timers run only once a minute and a worker's
 * go on as ever. `run` is still called in the page, so a page that hangs falls silent. Returns the way to stop it.
 */
export function steadyInterval(ms: number, run: () => void): () => void {
  const script = URL.createObjectURL(new Blob([ALARM_SCRIPT], { type: 'text/javascript' }));
  const alarm = new Worker(script);
  alarm.onmessage = () => {
    // Set anew each time, so that the rounds missed in a stall do not all come at once.
    alarm.postMessage(ms);
    run();
  };
  alarm.postMessage(ms);
  return () => {
    alarm.onmessage = null;
    alarm.terminate();
    URL.revokeObjectURL(script);
  };
}
