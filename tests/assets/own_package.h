// Assets from a package that the test writes.

#pragma once

#include "assets/loaded_assets.h"
#include "device/deflate.h"
#include "device/temporary_folder.h"

class OwnPackage : private TemporaryFolder, public LoadedAssets {
public:
    static std::string picture(unsigned color = 0xFFFF0000, int size = 4)
    {
        return make<Bitmap>(size, size, color)->toPng();
    }
    static constexpr const char* parts = R"(<TextureAtlas>
        <SubTexture name="img_a" x="0" y="0" width="2" height="2"/>
        <SubTexture name="s9_a" x="2" y="0" width="2" height="2"/></TextureAtlas>)";
    // Holds an image, a nine-slice image, a sprite and a clip, each named "a". `mark` tells one document from another.
    static std::string document(const std::string& mark = "")
    {
        return deflate(R"({"img":{"img_a":[0,0]},"s9":{"s9_a":[0,0,1,1]},"spr":{"spr_a":[],"spr_)" + mark
            + R"(":[]},"mc":{"mc_a":{"frames":[[]],"labels":[],"objCount":{}}}})");
    }

protected:
    OwnPackage() : LoadedAssets({ .package = path }) { }

    void put(const std::string& path, std::string_view bytes)
    {
        device.files().write(device.files().package() + "/" + path, bytes);
    }
    void putLibrary(const std::string& name, const std::string& folder = "assets/")
    {
        const std::string path = folder + name + "/" + name;
        put(path + ".bytes", document());
        put(path + ".xml", parts);
        put(path + ".png", picture());
    }
};
