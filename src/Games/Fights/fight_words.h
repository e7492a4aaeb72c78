// The values of fighters and the marks that buffs leave, as keys, which compare like numbers. Tables and the server may
// name further values: a fighter keeps them all.

#pragma once

#include "object/value.h"

inline double orZero(const Value& value) { return value.isAbsent() ? 0 : value.number(); }

namespace attr {

inline const Key hp = "hp", hpMax = "hpMax", mp = "mp", 怒气 = "怒气", 速度 = "速度";
inline const Key 物攻 = "物攻", 魔攻 = "魔攻", 武器物攻 = "武器物攻", 武器魔攻 = "武器魔攻";
inline const Key 物防 = "物防", 魔防 = "魔防", 物理减免 = "物理减免", 魔法减免 = "魔法减免";
inline const Key 物攻加成 = "物攻加成", 魔攻加成 = "魔攻加成", 伤害加成 = "伤害加成";
inline const Key 命中 = "命中", 闪避 = "闪避", 闪避2 = "闪避2";
inline const Key 暴击率 = "暴击率", 暴击率2 = "暴击率2", 暴击值 = "暴击值";
inline const Key 技能命中 = "技能命中", 技能抵抗 = "技能抵抗";
inline const Key 吸血 = "吸血", 吸血加成 = "吸血加成", 治疗加成 = "治疗加成", 流血加成 = "流血加成";
inline const Key 逃跑概率 = "逃跑概率", 反击几率 = "反击几率", 反击技能 = "反击技能";
inline const Key 沉默 = "沉默", 变身 = "变身", 显示属性 = "显示属性", skel = "skel", 缩放 = "缩放";

} // namespace attr

// The marks that a fighter's buffs leave at a check, until his next one; see Fight_Role::checkBuffF.
namespace mark {

inline const Key 无法行动 = "无法行动"; // The fighter loses his turn.
inline const Key 中断技能 = "中断技能"; // The one who struck the fighter strikes no further.
inline const Key 无法选择 = "无法选择"; // The fighter may not choose the target that he was about to.
inline const Key 唯一 = "唯一"; // An attack that includes him strikes nobody else.
inline const Key 选中 = "选中"; // Random attacks take the fighter first.
inline const Key buff抵抗 = "buff抵抗"; // The fighter gets no new buff.
inline const Key 额外buff = "额外buff"; // The buffs for those whom the fighter hurts.
inline const Key 额外行动 = "额外行动"; // The fighter acts once more.
inline const Key 伤害减免 = "伤害减免"; // The amounts that come off the hit, as lists: {"物理", "魔法"}.

} // namespace mark
