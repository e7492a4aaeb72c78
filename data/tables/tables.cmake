# Puts the tables of this folder into the program, and makes C++ constants of those that hold only words.

set(GENERATED ${CMAKE_BINARY_DIR}/generated/StaticDatas)
file(GLOB TABLES CONFIGURE_DEPENDS ${CMAKE_CURRENT_LIST_DIR}/*.json)
set_property(DIRECTORY APPEND PROPERTY CMAKE_CONFIGURE_DEPENDS ${TABLES})

# words(SData_AI JSON): a base of that class with its words, and SData_AI_WORDS, their names for its REFLECT line.
# A word is a TYPE. What the player reads (VARIABLE, a pattern of names) is a Text that can be replaced.
function(words CLASS JSON TYPE VARIABLE)
    set(MEMBERS)
    set(NAMES)
    set(VARIABLES)
    string(JSON COUNT LENGTH "${JSON}")
    math(EXPR LAST "${COUNT} - 1")
    foreach(INDEX RANGE ${LAST})
        string(JSON NAME MEMBER "${JSON}" ${INDEX})
        string(JSON WORD GET "${JSON}" "${NAME}")
        string(REPLACE "\n" "\\n" WORD "${WORD}")
        if(VARIABLE AND NAME MATCHES "${VARIABLE}")
            string(APPEND MEMBERS "    static inline Text ${NAME} = \"${WORD}\";\n")
            list(APPEND VARIABLES ${NAME})
        else()
            string(APPEND MEMBERS "    static ${TYPE} ${NAME} = \"${WORD}\";\n")
        endif()
        list(APPEND NAMES ${NAME})
    endforeach()
    if(VARIABLES)
        list(JOIN VARIABLES ", " VARIABLES)
        string(APPEND MEMBERS "    static inline const Statics statics{ Lifetime::Run, ${VARIABLES} };\n")
    endif()
    list(JOIN NAMES ", " NAMES)
    file(CONFIGURE OUTPUT ${GENERATED}/${CLASS}_words.h @ONLY CONTENT [[
#pragma once

#include "object/key.h"
#include "object/statics.h"

struct @CLASS@_Words {
@MEMBERS@};

#define @CLASS@_WORDS @NAMES@
]])
endfunction()

set(ENTRIES)
foreach(TABLE ${TABLES})
    get_filename_component(NAME ${TABLE} NAME_WE)
    file(READ ${TABLE} JSON)
    if(NAME STREQUAL "Enums")
        foreach(CLASS SData_AI SData_Buff SData_Skills)
            string(JSON WORDS GET "${JSON}" ${CLASS})
            words(${CLASS} "${WORDS}" "inline const Key" "")
        endforeach()
    elseif(NAME MATCHES "^SData_(Strings|EventNames)$")
        words(${NAME} "${JSON}" "constexpr const char*" "^(Alert|Loading)_")
    else()
        string(APPEND ENTRIES "    { \"${NAME}\", R\"json(${JSON})json\" },\n")
    endif()
endforeach()
file(CONFIGURE OUTPUT ${GENERATED}/built_in.inc CONTENT "@ENTRIES@" @ONLY)
target_include_directories(client PUBLIC ${CMAKE_BINARY_DIR}/generated)
