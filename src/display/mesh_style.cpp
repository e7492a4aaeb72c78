#include "display/mesh_style.h"

REFLECT(MeshStyle, Object);
REFLECT(TextureMaskStyle, MeshStyle, threshold);
