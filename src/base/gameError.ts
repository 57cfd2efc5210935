/** An error in the words of the game: its message is for the player. What any other error says is for the log. */
export class GameError extends Error {}
