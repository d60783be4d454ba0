#include "Runtime/Objects/Managers/GameManager.h"
#include "Runtime/Transfer/Transfer.h"

template <class Kind> void GameManager::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(GameManager)
template <class Kind> void GlobalGameManager::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(GlobalGameManager)
template <class Kind> void LevelGameManager::Transfer(Kind& transfer) { Super::Transfer(transfer); }
IMPLEMENT_TRANSFER(LevelGameManager)
