/**
 * What all games share. A game is a folder beside this one: records, `api.ts`, a lobby and a page for the game itself.
 *
 * The lobby. `createPaidLobby(page, { … })` loads it, lets the user choose and pay once, opens the game and loads anew
 * when they come back; a free game takes `createGameLobby`. `GameLobbyPage` draws all its states, `chooseFriend` and
 * `confirmStart` are the two sheets before a start (`searchFriends` and `FriendSearchField` for a choice of your own).
 *
 * `LobbyCover`, `LobbyHeading`, `LobbyStrip`, `LatestGames` and `LobbyStartButton` are what most lobbies are made of. Whatever else
 * begins a paid game, such as another one against the same friends, goes through `gameStarts`.
 *
 * The game. `followRecord` of `shared` holds it: loads, looks and commands never overtake each other. `onEachAnswer` hears
 * what is new; what follows from it is decided in a pure step with a table of cases, such as `mindCase/mindCaseCourse.ts`.
 * It is shown in time with `createSteppedPlay`, never with effects: those stop when another page covers the game.
 *
 *   function* tellMoves() {
 *     for (let move = nextMove(); move; move = nextMove()) {
 *       sounds.play('audio/licensed/game_sfx_card_slide.ogg')
 *       yield { card: describe(move), lasts: 1450 }
 *     }
 *   }
 *   play.play(tellMoves(), () => match.planLook())
 *
 * A newer answer doesn't start a play anew: the script goes on into it, as it reads the newest game at each step.
 * Another match or an undo is a reason to `stop()`. Turn, result and buttons heed `play.state` too.
 *
 * What the user does goes out through `createGameMoves`: it looks first where nobody knows how the game stands, and
 * repeats a move whose answer got lost instead of making a second one. `dropSent` takes words that have arrived all the
 * same out of their input.
 *
 * `GamePage` is its room. `GameWaitingView` stands in place of a game that is loading or can't be; `createEndNotice`
 * tells the end once.
 *
 * Sounds ship in `src/ui/assets/audio`. Sheets of a game open through `showGameSheet`: dark, in the game's accent.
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
