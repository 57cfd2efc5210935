/** Takes something back, such as a subscription; calling it again does nothing. */
export type Undo = () => void;

/** Takes everything in the list back and empties it. */
export function undoAll(list: Undo[]): void {
  for (const undo of list.splice(0)) undo();
}
