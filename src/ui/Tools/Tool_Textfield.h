// Makes text fields from a few words. A size or colour of 0 leaves the usual one.

#pragma once

#include "display/text/text_field.h"

class MyTextfield;

class Tool_Textfield final : public Object {
public:
    static Ref<TextField> newTextfield(double width, double height, const Text& text, const Text& font, double size,
        int color, const Text& vertical = "中", const Text& horizontal = "中", bool italic = false, bool bold = false);
    static Ref<MyTextfield> newMyTextfield(double width, double height, const Text& text, const Text& font, double size,
        int color, const Text& vertical = "中", const Text& horizontal = "中", bool italic = false, bool bold = false);
    static void onChangeV_UpDown(const Ref<TextField>&, const Text& word = "中"); // 上, 下 or 中
    static void onChangeA_LeftRight(const Ref<TextField>&, const Text& word = "中"); // 左, 右 or 中
    static Ref<TextField> copyTextfield(const Ref<TextField>&);
    static void changeTextColor(const Ref<TextField>& field, unsigned color) { field->color(color); }
};

template <>
Class& classOf<Tool_Textfield>();
