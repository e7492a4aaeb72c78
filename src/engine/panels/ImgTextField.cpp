#include "engine/panels/ImgTextField.h"

#include "display/filter.h"
#include "display/quad.h"
#include "engine/assets/QAssetManager.h"
#include "engine/movie/QMovieClip.h"
#include "object/statics.h"

REFLECT(ImgTextField, Sprite, show, clearContent);

namespace {

// A library that texts have asked for, for as long as one uses it or it is still coming.
struct PictureLibrary {
    Text folder;
    Text file;
    std::vector<ImgTextField*> users = {};
    bool isRequested = false;
    bool isPending = true;
};
using LibraryRef = std::shared_ptr<PictureLibrary>;

std::vector<LibraryRef> pictureLibraries;
const Statics libraryStatics(Lifetime::Run, pictureLibraries);

void releaseLibrary(const LibraryRef& library)
{
    if (std::erase(pictureLibraries, library) > 0)
        QAssetManager::getInstance()->disposeLib(library->file);
}

bool isUsedBy(const LibraryRef& library, ImgTextField* text)
{
    return std::ranges::find(library->users, text) != library->users.end();
}

void loadLibrary(const LibraryRef& library)
{
    if (std::exchange(library->isRequested, true))
        return;
    const auto finish = [library] {
        library->isPending = false;
        if (library->users.empty())
            return releaseLibrary(library);
        for (ImgTextField* const text : std::vector(library->users))
            if (isUsedBy(library, text) && std::ranges::none_of(pictureLibraries, [&](const LibraryRef& other) {
                    return other->isPending && isUsedBy(other, text);
                }))
                text->flush();
    };
    const Ref<QAssetManager> loader = QAssetManager::getInstance();
    loader->addLoad(library->file, library->folder, finish, nullptr, nullptr, "");
    loader->loadStart();
}

void leaveLibraries(ImgTextField* text)
{
    for (const LibraryRef& library : std::vector(pictureLibraries))
        if (std::erase(library->users, text) > 0 && library->users.empty() && !library->isPending)
            releaseLibrary(library);
}

} // namespace

ImgTextField::~ImgTextField() { leaveLibraries(this); }

void ImgTextField::dispose()
{
    leaveLibraries(this);
    m_reload = nullptr;
    Sprite::dispose();
}

void ImgTextField::show(const Text& text, unsigned color, bool bold, const Text& fontName, double fontSize,
    double width, double leading, const Ref<Filter>& filters, const Function& reload)
{
    m_reload = reload;
    clearContent();
    std::vector<Ref<DisplayObject>> pictures;
    RichText::Style style;
    style.format = { .font = fontName, .size = fontSize, .color = color, .bold = bold };
    style.width = std::isnan(width) ? 0 : width;
    style.gap = std::isnan(leading) ? 5 : leading;
    style.isSimple = true;
    style.sizeOf = [&](const Value& picture, double size) {
        pictures.push_back(newPicture(picture, size, width));
        return Point{ std::trunc(pictures.back()->width()), pictures.back()->height() };
    };
    const RichText laid = layOutRich(text, style);
    const Ref<Sprite> words = make<Sprite>();
    words->filter(filters);
    addChild(words);
    auto next = pictures.begin();
    for (const RichText::Line& line : laid.lines)
        for (const RichText::Piece& piece : line.pieces)
            if (piece.picture.isAbsent()) {
                words->addChild(fieldOf(line, piece));
            } else {
                const Ref<DisplayObject> picture = *next++;
                addChild(picture);
                putAt(*picture, { piece.x, line.top + piece.y });
            }
    for (const LibraryRef& library : std::vector(pictureLibraries))
        loadLibrary(library);
}

Ref<DisplayObject> ImgTextField::newPicture(const Value& picture, double fontSize, double lineWidth)
{
    const auto [folder, file] = pictureFileOf(picture);
    const auto lengthOf = [&](const char* name, double most) { // 0 for none.
        return std::clamp(static_cast<double>(picture[name].integer()), 0.0, most);
    };
    const double widest = 2048;
    const double width = lengthOf("width", lineWidth > 0 ? std::min(lineWidth, widest) : widest);
    const double height = lengthOf("height", widest);
    const Value library = QAssetManager::getInstance()->getLibObj(file);

    auto known = std::ranges::find_if(pictureLibraries, [&, &folder = folder, &file = file](const LibraryRef& library) {
        return library->folder == folder && library->file == file;
    });
    if (known == pictureLibraries.end() && library.isAbsent() && !file.isEmpty()) {
        pictureLibraries.push_back(std::make_shared<PictureLibrary>(PictureLibrary{ folder, file }));
        known = pictureLibraries.end() - 1;
    }
    if (known != pictureLibraries.end() && !isUsedBy(*known, this))
        (*known)->users.push_back(this);

    if (library.isAbsent())
        return make<Quad>(width > 0 ? width : fontSize, height > 0 ? height : fontSize, 0xCCCCCC);
    const Ref<QMovieClip> clip = make<QMovieClip>(library, picture["mcName"].text());
    if (width > 0)
        clip->width(width);
    if (height > 0)
        clip->height(height);
    if (clip->isMovie())
        clip->play();
    return clip;
}
