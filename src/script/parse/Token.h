// The lexical units of a script.

#pragma once

#include "object/value.h"

enum class TokenType {
    ident = 1,
    constant = 2,
    Assign = 3,
    MOP = 4, // Arithmetic and bits
    LOP = 5, // && and ||
    COP = 6, // Comparisons, "as", "is", "in" and "instanceof"
    INCREMENT = 7,
    keyclass = 10,
    keyimport = 11,
    keyfunction = 12,
    keyif = 13,
    keyelse = 14,
    keyfor = 15,
    keywhile = 16,
    keyvar = 17,
    keyreturn = 18,
    keynew = 19,
    keyextends = 20,
    LBRACE = 21,
    RBRACE = 22,
    LParent = 23,
    RParent = 24,
    DOT = 25,
    COMMA = 26,
    Semicolon = 27,
    LBRACKET = 30,
    RBRACKET = 31,
    Colon = 32,
    LOPNot = 40,
    keypackage = 42,
    keypublic = 44,
    keyprivate = 45,
    keyprotected = 46,
    keyswitch = 47,
    keycase = 48,
    keybreak = 49,
    keydefault = 50,
    keycontinue = 51,
    keytry = 52,
    keycatch = 53,
    keyfinally = 54,
    keyeach = 55,
    keystatic = 57
};

struct Token {
    static bool iskeyword(std::string_view word);
    static TokenType typeOf(std::string_view word); // A keyword has its own; any other word is a name.
    static Text getTypeName(std::string_view word); // "TokenType.keyclass", "TokenType.LBRACE"
    static Text getDec(std::string_view word); // The kind's name of a punctuation; other words as they are.

    Text getLine() const { return linestr; }

    TokenType type;
    Text word; // The word as written; of a literal text what it says, of a hexadecimal number the digits.
    Value value; // What a literal stands for; else the word.
    int line = 0;
    Text linestr; // The line on which it stands.
    int index = 0;
};
