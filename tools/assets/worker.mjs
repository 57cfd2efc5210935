/*
 * Runs the job that each message names by its kind, and posts back its result or, if it throws,
 * its error as plain fields.
 */
import { parentPort } from 'node:worker_threads';
import { jobs } from './jobs.mjs';

parentPort.on('message', async (job) => {
  try {
    parentPort.postMessage({ result: await jobs[job.kind](job) });
  } catch (error) {
    parentPort.postMessage({ error: { name: error.name, message: error.message, stack: error.stack } });
  }
});
