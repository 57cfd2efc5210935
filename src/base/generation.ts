/** Tells work that was overtaken while it waited from work that still counts. */
export class Generation {
  #number = 0;

  /** Overtakes all that is under way, and tells those who belong to the new generation whether it still lasts. */
  next(): () => boolean {
    this.#number++;
    return this.current();
  }

  /** The same for work that joins the present generation. */
  current(): () => boolean {
    const number = this.#number;
    return () => number === this.#number;
  }
}
