#include "script/fixture.h"

#include "object/json.h"

class Evaluator : public Scripts { };

TEST_F(Evaluator, RunsTheLanguage)
{
    const std::tuple<const char*, const char*, const char*> cases[] = { // body, members, result as JSON
        { "return 1 + 2 * 3;", "", "7" }, { "return 2 * 3 + 4;", "", "10" }, { "return 1 | 2 + 3;", "", "6" },
        { "return 1 << 2 + 3;", "", "7" }, { "return 7 % -3;", "", "1" }, { "return -7 % 3;", "", "-1" },
        { "return 10 - 3 - 2;", "", "5" }, { "return 1 / 4;", "", "0.25" }, { "return \"n\" + 1;", "", "\"n1\"" },
        { "return uint(-1) + String.fromCharCode(20013, 65);", "", "\"4294967295中A\"" },
        { "var n = 3.14159; var d = new Date(2025, 1, 3); return n.toPrecision(3) + d.fullYear;", "", "\"3.142025\"" },
        { "var b = new Bytes(); b.writeUTFBytes(\"中a\"); b.position = 3; return b.readUTFBytes(9);", "", "\"a\"" },
        { "return [new Rectangle(1, 2, 3, 4), new Point(5)];", "",
            R"([{"x":1,"y":2,"width":3,"height":4},{"x":5,"y":0}])" },
        { "var s = new SwfSprite(); s.addQuickChild(null); return s.numChildren;", "", "0" },
        { "return 1 + null;", "", "1" }, { "var l = [1, 2]; return l + \"\";", "", "\"1,2\"" },
        { "return #FF0000 - 0xFF;", "", "16711425" }, { "return 5 || 0;", "", "true" },
        { "return 0 || \"x\";", "", "\"x\"" }, { "return 0 && 1;", "", "false" }, { "return 1 && \"y\";", "", "\"y\"" },
        { "return 1 < 2 == true;", "", "false" }, // Comparisons group to the right.
        { "return \"10\" < \"9\";", "", "true" }, { "return \"10\" < 9;", "", "false" },
        { "return null == undefined;", "", "true" }, { "return 0 == null;", "", "false" },
        { "return \"1\" == 1;", "", "true" }, { "return 5 is int;", "", "true" },
        { "return \"5\" as Number;", "", "null" }, { "var o = {a: 1}; return \"a\" in o;", "", "true" },
        { "return {a: , \"b c\": 2, 3: [4]};", "", R"({"a":"","b c":2,"3":[4]})" }, { "return n;", "var n;", "0" },
        { "return text;", "var text = \"t\";", "\"t\"" }, { "var o = {p: null}; return o.p.q;", "", "null" },
        { "var o = {p: null}; o.p.f(); return 1;", "", "1" },
        { "var list = [1, 2, 3]; return list[2] + list.length;", "", "6" },
        { "var o = {a: {b: [7]}}; return o[\"a\"].b[0];", "", "7" },
        { "var t = 0; for (var i = 0; i < 3; i++) { if (i == 1) { continue; } t = t + i; } return t;", "", "2" },
        { "var i = 0; while (true) { if (i == 4) { break; } i++; } return i;", "", "4" },
        { "var t = \"\"; for (k in {b: 1, a: 2}) { t += k; } return t;", "", "\"ba\"" },
        { "var t = \"\"; for (var k in [5, 6]) { t = t + k; } return t;", "", "\"01\"" },
        { "var t = 0; for each (var v:int in [5, 6]) { t += v; } return t;", "", "11" },
        { "var l = [1, 2]; for each (v in l) { l.push(v); } return l.length;", "", "4" },
        { "var t = \"\"; switch (2) { case 1: t += 1; case 2: t += 2; case 3: t += 3; break; case 4: t += 4; } return "
          "t;",
            "", "\"23\"" },
        { "switch (9) { case 1: return 1; default: return 2; }", "", "2" },
        { "switch (1) { case 1: if (true) { break; } return \"on\"; } return \"out\";", "", "\"on\"" },
        { "var t = 0; for (var i = 0; i < 3; i++) { switch (i) { case 1: continue; } t += i; } return t;", "", "2" },
        { "if (false) { return 1; } else if (true) { return 2; } else { return 3; }", "", "2" },
        { "var i = 5; return [i++, i, ++i, i--, i];", "", "[5,6,7,7,6]" },
        { "var t = \"a\"; t++; return t;", "", "\"a1\"" },
        { "var n = 7; n -= 2; n *= 3; n /= 5; n %= 2; return n;", "", "1" }, { "return !0 && !\"\";", "", "true" },
        { "return -\"3\";", "", "-3" },
        { "var x = x; return x;", "var x = 8;", "8" }, // The name means the field until it is declared.
        { "if (false) { var x = 1; } return x;", "var x = 8;", "8" },
        { "var t = \"\"; for (var i = 0; i < 2; i++) { t += x; var x = 1; } return t;", "var x = 8;", "\"81\"" },
        { "k = 5; return k;", "", "5" },
        { "return set() + k;", "function set() { k = 5; return \"\"; }", "\"undefined\"" },
        { "return f(1, 2, 3);", "function f(a, b) { return a + b; }", "3" },
        { "return f(1, 2);", "function f(a, b, c) { var d; return [c == undefined, d]; }", "[true,0]" },
        { "return this.f(2) + Case.g(3) + g(4);", "function f(a) { return a; } static function g(a) { return a * 10; }",
            "72" },
        { "Case.count++; count += 2; return Case.count;", "static var count = 4;", "7" },
        { "log = []; a(1).b(f(2)).c(f(3)); return log;",
            "var log; function f(x) { log.push(\"f\" + x); return x; } function a(x) { log.push(\"a\"); return this; }"
            "function b(x) { log.push(\"b\"); return this; } function c(x) { log.push(\"c\"); }",
            R"(["f2","f3","a","b","c"])" },
        { "var i = 0; var l = [[1, 2], [3, 4]]; return l[i++][i];", "", "2" },
        { "return Math.max(3, 9) + int(\"7.9\") + parseInt(\"ff\", 16);", "", "271" },
        { "return 数量 + 1;", "var 数量 = 2;", "3" },
        { "var o = {n: 0, t: \"\"}; return o.n.toString() + o.t.length + o.toString();", "", "\"00[object Object]\"" },
        { "return (3).x;", "", "" }
    };
    for (const auto& [body, members, result] : cases) {
        if (!*result) {
            EXPECT_THROW(run(body, members), Error) << body;
            continue;
        }
        log.clear();
        EXPECT_EQ(writeJson(run(body, members)), result) << body << "\n" << log;
    }
}
