// Texts with a mark-up of their own: paragraphs, formats, and pictures between the words. They are laid out in lines,
// and cut into pages, each of which is such a text again and lies as it lay in the whole.
//
//     text, p, textformat  a paragraph: align (left, center, right), valign (top, middle, bottom), indent.
//                          The first kind is indented by two letters.
//                          start="false": it goes on from elsewhere.
//     font, b, i, u        as in other texts: color, size
//     img                  src, mcName, width and height (numbers or shares of the page), autoScale
//     br, next             the end of a line, and of a page

#pragma once

#include "display/text/text_field.h"

#include <functional>
#include <memory>

struct RichText {
    struct Style {
        TextFormat format;
        double width = 0; // 0 or less: a line ends only where the text says so.
        double gap = 0; // The space between lines.
        bool isSimple = false; // Knows only font, b and img, and leaves out the others with what they hold.
        std::function<Point(const Value& picture, double fontSize)> sizeOf; // Gives a picture's width and height.
    };
    struct Element {
        std::shared_ptr<const Element> outer;
        std::string name;
        std::string attributes;
        bool isParagraph;
        bool goesOn; // The first line goes on from elsewhere, and is not indented.
        int depth;
    };
    struct Piece {
        double x = 0;
        double y = 0; // From the line's top.
        double width = 0;
        double height = 0; // That of a text is its font's size, whatever its letters are.
        Text text = {};
        TextFormat format = {};
        Value picture = {}; // The attributes of its element; absent for a text.
        std::shared_ptr<const Element> element = {}; // The innermost around it; null outside of all.
    };
    struct Line {
        std::vector<Piece> pieces;
        double top = 0; // Of all lines below each other.
        double height = 0;
        std::shared_ptr<const Element> element = {};
        bool beginsParagraph = false;
        bool endsParagraph = false;
        bool beginsPage = false;
    };

    std::vector<Line> lines;
    double gap = 0;

    std::vector<Text> pages(double height) const; // None without words and pictures.
};

// What does not parse is plain text. What is very long or deep is cut.
RichText layOutRich(const Text& text, const RichText::Style&);

// A text of a line, where it is when all lines lie below each other.
Ref<TextField> fieldOf(const RichText::Line&, const RichText::Piece&);

// Moves a child to where its picture's upper left corner lies there, wherever it has its own origin.
void putAt(DisplayObject&, const Point& place);

// The library that a picture shows: its folder and its file.
std::pair<Text, Text> pictureFileOf(const Value& picture);

// An element's attributes as numbers: the value, or its share of the page; what is no number is the font's size.
double measureOf(const Value& attribute, double page, double fontSize);
