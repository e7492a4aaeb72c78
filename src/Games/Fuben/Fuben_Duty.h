// What the party does on the map falls to several of these, each for one kind of things. The hub tells what the party
// wants and the server what comes of it; meanwhile the screen is busy.

#pragma once

#include "Games/Fuben/Map/MAP_Item.h"
#include "Games/Fuben/Map/Square.h"
#include "shell/MyEventManagerOne.h"

class ViewClass_Fuben;

class Fuben_Duty : public Object {
public:
    Fuben_Duty();
    ~Fuben_Duty() override;
    void construct(ViewClass_Fuben* screen);
    void destroyF();

protected:
    virtual void start() = 0; // Listens to the hub.
    template <auto Handler, class Duty>
    void hear(const char* event, Duty* duty)
    {
        m_events->addListenerF(event, bind<Handler>(duty));
    }

    // Makes the screen busy with a thing, unless it is so already.
    bool take(const Ref<MAP_Item>& item);
    // The thing as it is by now: it may have left the screen and come back. Null if it is gone.
    template <class Component>
    Component* taken() const
    {
        return dynamic_cast<Component*>(component().get());
    }
    void finish() const; // Frees the screen again, with new targets.

    // Asks the server under an indicator. After a refusal, which the player sees, all is as it was.
    void ask(const char* operation, const Value& square, Pairs more, const Function& onDone);
    void report(const char* operation, const Value& square) const; // Sends a request that has no reply.

    ViewClass_Fuben* screen = nullptr; // Owns this.
    Square square; // The square of the thing that was taken.

private:
    Ref<MAP_CompOne> component() const;

    Ref<MyEventManagerOne> m_events;
};

template <>
Class& classOf<Fuben_Duty>();
