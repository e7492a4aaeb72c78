// All music and effects of the game, by name. Screens play theirs through a MySoundManagerOne.

#pragma once

#include "object/class.h"

#include <deque>
#include <map>
#include <optional>

class Channel;
class Sound;

class SoundManagerMy final : public Object {
public:
    static constexpr int endless = 9999;

    static inline double soundVal = 1; // The player's volume: 0 to 1.
    static inline Text lastError; // Null while every sound could be read.
    static Ref<SoundManagerMy> instance;
    static Ref<SoundManagerMy> getInstance();
    void construct(); // Takes the volume that the player has chosen.
    void destroyF();

    // Entries are lists of a name and, optionally, a folder below DirPath. Lists are loaded one after another; the
    // callback comes when its own is done, whatever failed. A name that was tried is not loaded again.
    void addSounds(const Ref<List>& sounds, const Function& callback = nullptr);
    bool haveSound(const Text& fullName) const { return m_sounds.contains(fullName.view()); } // True for failed ones.
    void removeSound(const Text& id);

    // A volume of 0 or less is the player's. A music that plays already starts anew. With `stopF` it plays once; one
    // that is missing has ended at once.
    void playMusic(const Text& name, double vol = -1, const Function& stopF = nullptr, double sTime = 0,
        int loop = endless, double fadeTime = 0);
    void playSound(const Text& name, double vol = -1); // "effects/buy" is also found as "buy".
    void stopMusic(const Text& name, double fadeTime = 0);
    void stopAll();
    void setVol(double vol, const Text& name = nullptr); // `name`: null for the volume of everything.

    bool mute() const { return m_isMute; }
    void mute(bool);

    Text DirPath = "Sound"; // The sounds' folder in the package.

private:
    struct Request {
        std::vector<Value> sounds;
        Function callback;
    };

    void load();
    bool loadOne(const Value& sound);
    void keep(const std::string& id, const std::optional<std::string>& bytes);
    std::shared_ptr<Sound> find(const Text& name) const;
    Channel& play(const Text& name, const std::shared_ptr<Sound>&, double volume, int times);

    std::map<std::string, std::shared_ptr<Sound>, std::less<>> m_sounds; // Null for one that failed.
    std::deque<Request> m_requests;
    std::multimap<std::string, std::shared_ptr<Channel>, std::less<>> m_playing; // Some may have ended.
    bool m_isLoading = false;
    bool m_isMute = false;
};

template <>
Class& classOf<SoundManagerMy>();
