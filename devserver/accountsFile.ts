import { existsSync, mkdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs';
import { dirname } from 'node:path';
import { Archive } from './archive';

/** Remembers in a file. It always holds one whole state: a new one takes the place of the old in one step. */
export class AccountsFile extends Archive {
  constructor(private readonly path: string) {
    super();
    if (!existsSync(path)) return;
    try {
      for (const line of readFileSync(path, 'utf8').split('\n')) {
        if (line !== '') this.lines.set((JSON.parse(line) as [string])[0], line);
      }
    } catch {
      throw new Error(`the accounts in ${path} cannot be read; "npm start -- --fresh" begins without them.`);
    }
  }

  protected override store(): void {
    const next = `${this.path}.next`;
    mkdirSync(dirname(this.path), { recursive: true });
    writeFileSync(next, `${[...this.lines.values()].join('\n')}\n`, { flush: true });
    renameSync(next, this.path);
  }
}
