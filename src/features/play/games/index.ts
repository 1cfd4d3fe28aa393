/**
 * Everything that the games share. Each game is a folder next to this one, with records, `api.ts`, a lobby and a page
 * for the game itself.
 *
 * Lobby: `createPaidLobby(page, { … })` loads the lobby, lets the user choose and pay, opens the game, and reloads the
 * lobby when the user comes back. Free games use `createGameLobby`. `GameLobbyPage` shows the lobby in all its states.
 * Before a start, `chooseFriend` and `confirmStart` ask the user. A lobby with its own list of friends uses
 * `FriendSearchField` and `searchFriends`. Most lobbies consist of `LobbyCover`, `LobbyHeading`, `LobbyStrip`,
 * `LatestGames` and `LobbyStartButton`. Other starts of a paid game, such as a rematch, must use `gameStarts`.
 *
 * Game: `followRecord` in `shared` holds the state and makes sure that old answers don't replace newer ones.
 * `onEachAnswer` is called for each new state. Put the decision about what follows into a pure function that is tested
 * with a table of cases, such as `mindCase/mindCaseCourse.ts`. To show moves one after the other, use
 * `createSteppedPlay` and not React effects, which stop when another page covers the game:
 *
 *   function* tellMoves() {
 *     for (let move = nextMove(); move; move = nextMove()) {
 *       sounds.play('audio/licensed/game_sfx_card_slide.ogg')
 *       yield { card: describe(move), lasts: 1450 }
 *     }
 *   }
 *   play.play(tellMoves(), () => match.planLook())
 *
 * Don't start a new play for each answer: the generator reads the latest state at each step, so it continues with the
 * new moves. Call `stop()` for another match or after an undo. While `play.state` is set, the page must not show whose
 * turn it is, the result or the buttons from the latest answer, which is ahead of the play.
 *
 * Moves: send the user's moves with `createGameMoves`. If the state of the game is unclear, it loads the game first. If
 * an answer got lost, it repeats the same move instead of making a second one. `dropSent` removes texts from the input
 * that have arrived although their answer got lost.
 *
 * Pages: `GamePage` contains the game, and `GameWaitingView` replaces it while it is loading or can't be loaded.
 * `createEndNotice` shows the result once. `showGameSheet` opens a sheet in the game's colors. Sounds are in
 * `src/ui/assets/audio`.
 */
export { askInGame } from './askInGame'
export { chooseFriend } from './chooseFriend'
export { confirmStart } from './confirmStart'
export { dropSent } from './dropSent'
export { createEndNotice } from './endNotice'
export { FindFriendsButton } from './FindFriendsButton'
export { FriendSearchField } from './FriendSearchField'
export { GameAvatar } from './GameAvatar'
export { GameHeaderButton } from './GameHeaderButton'
export { GameLobbyPage } from './GameLobbyPage'
export { GamePage } from './GamePage'
export { GameRulesButton } from './GameRulesButton'
export { showGameSheet } from './GameSheet'
export { GameSwitchButton } from './GameSwitchButton'
export { GameWaitingView } from './GameWaitingView'
export { type GameFriend, readGameFriend, searchFriends } from './gameFriend'
export { createGameLobby, type GameLobby } from './gameLobby'
export { createGameMoves, type GameMove } from './gameMoves'
export { createGameMusic, type GameMusic } from './gameMusic'
export { createGameSounds, type GameSoundPlayer } from './gameSounds'
export { createGameSwitch } from './gameSwitch'
export { LatestGames, LobbyCover, LobbyHeading, LobbyStartButton, LobbyStrip } from './lobbyPieces'
export { onEachAnswer } from './onEachAnswer'
export { createPaidLobby, gameStarts, type StartTicket } from './paidLobby'
export { createSteppedPlay, type Step } from './steppedPlay'
