#include "Games/Fights/Stage/Fight_SceneInfo.h"

REFLECT(Fight_SceneInfo, GamePanel, onNewRoundF, onShowSkillName);
