// The numbers ("num_...") among a sprite's children, by the first two parts of their names.

#pragma once

#include "display/container.h"

class ImageNum;

class MyViewNumsController final : public Object {
public:
    // Font and library are for those whose names tell none.
    void construct(const Ref<Container>& sprite, const Text& font = nullptr, const Text& library = nullptr);
    void destroyF();

    Ref<ImageNum> getNum(const Text& key) const; // Null when there is none.
    void onShowF(const Text& key, const Value& value);
    void onAppendShowF(const Text& key, const Value& value);

    Ref<Map> Nums;
};

template <>
Class& classOf<MyViewNumsController>();
