/*
 * Puts looping skeleton animations into the "skel_..." children of a sprite. construct() queues
 * these places, and next() works through the queue from the front, one load at a time: it shows a
 * place whose name has been loaded before, or asks for its files and leaves it to read() to go on.
 * Places of the same name share one SkeletonData.
 */
#include "ui/MyView/MyViewSkelController.h"

#include "display/quad.h"
#include "display/stage.h"
#include "object/bytes.h"
#include "shell/Config.h"
#include "shell/MyLoader.h"
#include "shell/warn.h"

REFLECT(MyViewSkelController, Object);

// Both the symbol "spr_Skel_fox" and the child name "skel_fox" give "fox". The second way relies
// on construct() taking only names that begin with "skel_", since substr() throws on a shorter
// one.
static std::string nameOf(const SwfSprite& place)
{
    static constexpr std::string_view symbol = "spr_Skel_", child = "skel_";
    return place.classLink.startsWith(symbol) ? place.classLink.string().substr(symbol.size())
                                              : place.name.string().substr(child.size());
}

void MyViewSkelController::construct(const Ref<SwfSprite>& sprite)
{
    for (const Ref<DisplayObject>& child : sprite->children())
        if (auto* place = dynamic_cast<SwfSprite*>(child.get());
            place && child->name.startsWith("skel_") && !child->classLink.isEmpty())
            m_places.push_back(place);
    m_waiting.assign(m_places.begin(), m_places.end());
    next();
}

void MyViewSkelController::destroyF()
{
    const Ref<MyViewSkelController> kept = this;
    retire();
    m_waiting.clear();
    // Shown skeletons leave the clock and their places before the data that they share is disposed
    // of below.
    for (const Ref<AnimatedSkeleton>& skeleton : std::exchange(m_shown, {})) {
        if (Config::NowGpu)
            Config::NowGpu->clock->remove(skeleton);
        skeleton->removeFromParent(true);
    }
    for (const Ref<SwfSprite>& place : std::exchange(m_places, {}))
        place->removeFromParent(true);
    for (const auto& [name, skeleton] : std::exchange(m_skeletons, {}))
        if (skeleton)
            skeleton->dispose();
}

void MyViewSkelController::next()
{
    while (!m_waiting.empty()) {
        const std::string name = nameOf(*m_waiting.front());
        // Asks for an entry, not for a skeleton: a failed load leaves a null entry, and testing
        // its value would load the same files forever.
        if (!m_skeletons.contains(name)) {
            const Text file = "assets/Source_Skel/" + Text(name);
            // read() takes the files by their place in this list.
            return MyLoader::onLoadF(
                bind<&MyViewSkelController::read>(this), list({ file + ".atlas", file + ".json", file + ".png" }));
        }
        show();
    }
}

void MyViewSkelController::read(const Value& files)
{
    const Ref<SwfSprite> place = m_waiting.front();
    // Makes the entry at once, so it is there, as null, even if the reading below throws.
    Ref<SkeletonData>& skeleton = m_skeletons[nameOf(*place)];
    const Value atlas = files[0], json = files[1], picture = files[2];
    const auto* texts = atlas.as<Bytes>();
    const auto* data = json.as<Bytes>();
    const auto* image = picture.as<Image>();
    try {
        if (!texts || !data || !image)
            throw Error("a file is missing");
        const Text description = texts->text().trimmed();
        // The atlas begins with its page's name, which must be the key of the texture:
        // "fox.png\nsize: 64,64" gives "fox.png".
        const Text page = Text(description.view().substr(0, description.view().find('\n'))).trimmed();
        skeleton = make<SkeletonData>(
            data->text(), make<SkeletonAtlas>(description, record({ { page, image->texture() } })));
    } catch (const Error& error) {
        // No skeleton has taken the texture over, so nothing else here would free it.
        if (image)
            image->texture()->dispose();
        warn({ "Skel动画加载失败:" + place->name, error.what() });
    }
    next();
}

void MyViewSkelController::show()
{
    const Ref<SwfSprite> place = m_waiting.front();
    // Comes before the test for data: a place without any must leave the queue too, or next()
    // would never end.
    m_waiting.pop_front();
    const Ref<SkeletonData> data = m_skeletons[nameOf(*place)];
    if (!data)
        return;
    const Ref<AnimatedSkeleton> skeleton = make<AnimatedSkeleton>(data);
    if (!data->animations.empty())
        skeleton->setAnimation(data->animations.front().name, true);
    place->addChild(skeleton);
    m_shown.push_back(skeleton);
    // The clock holds the skeleton from here on, until destroyF() takes it off.
    Config::NowGpu->clock->add(skeleton);
}
