/*
 * Makes the round and skill-name handlers of Fight_SceneInfo reachable by name.
 */
#include "Games/Fights/Fight_SceneInfo.h"

REFLECT(Fight_SceneInfo, GamePanel, onNewRoundF, onShowSkillName);
