#include "engine/assets/Util.h"

#include "object/statics.h"

REFLECT(
    Util, Object, applicationDirectoryPath, tmpDirectoryPath, getFileByteArray, getFileByteArraySync, cancelSyncLoad);

static const Statics statics(Lifetime::Run, Util::applicationDirectoryPath, Util::tmpDirectoryPath,
    Util::getFileByteArray, Util::getFileByteArraySync, Util::cancelSyncLoad);
