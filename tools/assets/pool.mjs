/*
 * Shares a list of jobs among worker threads, each of which takes the next job once its last is
 * done. Results therefore arrive in the order they finish.
 */
import { availableParallelism } from 'node:os';
import { Worker } from 'node:worker_threads';

/** Runs jobs on all cores and hands each result to `done`. The first failure ends the rest. */
export async function runAll(jobs, done) {
  const waiting = [...jobs];
  const workers = new Set();
  const runOne = (worker, job) =>
    new Promise((resolve, reject) => {
      worker.once('message', resolve);
      worker.once('error', reject);
      worker.postMessage(job);
    }).finally(() => {
      // The worker is used again, so listeners of a finished job must not pile up.
      worker.removeAllListeners('message');
      worker.removeAllListeners('error');
    });
  const work = async () => {
    const worker = new Worker(new URL('./worker.mjs', import.meta.url));
    workers.add(worker);
    while (waiting.length > 0) {
      const job = waiting.shift();
      const { result, error } = await runOne(worker, job);
      if (error) {
        const known = error.name === 'SourceError';
        // A SourceError already names its file and line; other errors get the job's first source.
        throw new Error(known ? error.message : `${job.sources[0]}:1: ${error.stack}`);
      }
      done(job, result);
    }
  };
  try {
    await Promise.all(Array.from({ length: Math.min(availableParallelism(), waiting.length) }, work));
  } finally {
    // Also stops workers that are still busy after a failure.
    await Promise.all([...workers].map((worker) => worker.terminate()));
  }
}
