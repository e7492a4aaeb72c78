// What every part of the client calls: callbacks, classes by name, conversions, dates, colours, plane geometry, places
// on the display, text forms of pictures and values, and requests to the outside.

#pragma once

#include "display/container.h"
#include "object/date.h"

class Bitmap;

class Tool_Function final : public Object {
public:
    // Callbacks, classes and types
    static Value onRunFunction(const Value& callback, Arguments = {}); // Null without a callback.
    // A script class of the same name comes first. Null when there is no such class or its constructor throws.
    static Ref<Object> onNewClass(const Value& classOrName, Arguments = {});
    static Ref<Object> onNewClass_NoVer(const Value& classOrName, const Ref<List>& arguments = nullptr);
    static Class* getDefinationByName(const Text& name, const Value& context = {});
    static Text getLastClassName(const Value&); // "Object" for a record, "Array" for a list; null for a text.
    static bool isTypeOf(const Value&, Class* type);
    static bool isScript(const Value&); // An object of a script class.
    static Value compiled(const Value&); // The compiled object that a script object extends; anything else itself.
    static void addChildF(const Value& parent, const Value& child);
    static Value onForceConvertType(const Value&, const Text& type = "int"); // "int", "str" or "num"
    static void onChangeValuesByDic(const Value& target, const Ref<Map>& values);
    static void onShowNetBadWindow(const Value& reply, const Value& callback = {}); // Ignores a reply that succeeded.

    // Dates. The server's texts and its days follow the clocks of China, wherever the player is.
    static Ref<Date> onDate_int_to_Date(int milliseconds, int seconds = 0);
    static Ref<Date> onDate_String_to_Date(const Text&); // Null for a text that is no date.
    static Text onDate_Data_to_String(const Ref<Date>&, bool needUTC = false, bool useChinese = true);
    static double onDate_getBetween(const Ref<Date>& from, const Ref<Date>& to, const Text& 单位 = "时"); // 天时分秒

    // Colours: 0xAARRGGBB
    static int onColor_getRed(unsigned color) { return color >> 16 & 0xFF; }
    static int onColor_getGreen(unsigned color) { return color >> 8 & 0xFF; }
    static int onColor_getBlue(unsigned color) { return color & 0xFF; }
    static unsigned onColor_rgb(unsigned red, unsigned green, unsigned blue) { return red << 16 | green << 8 | blue; }
    static unsigned onColor_argb(unsigned alpha, unsigned red, unsigned green, unsigned blue)
    {
        return alpha << 24 | onColor_rgb(red, green, blue);
    }
    static unsigned onColor_计算反色(unsigned color);

    // Plane geometry. A polygon is a list of points, or of numbers x, y, x, y, ...
    static int onGetLengthBetweenPoint(const Point&, const Point&);
    static int onGetAngleBetweenPoint(const Point& from, const Point& to); // 0 up, 90 right; -1 for one place.
    static bool on点IN线段(double x1, double y1, double x2, double y2, double px, double py);
    static bool on线段碰撞(double ax, double ay, double bx, double by, double cx, double cy, double dx, double dy);
    static bool onPointInEclipse(const Ref<List>& polygon, const Value& point, double px = NAN, double py = NAN);
    static bool onHitTestEclipse(const Ref<List>& polygon, const Ref<List>& other);

    // The display. Windows are laid out on the whole design stage; the device shows a part of it.
    static void onWindowFitScreen(const Ref<DisplayObject>& window, int type = 0);
    static void onFitViewToScreen(const Value& layout); // Fits its children, once, by the layout's metadata.
    static void onTouchable(const Ref<DisplayObject>&, bool needParent = true, bool needChild = true);
    static void onRotationF(const Ref<DisplayObject>&, double angle, const Text& unit = "deg");
    static Point localToGlobal(const Ref<DisplayObject>&, double x, double y);
    static Point globalToLocal(const Ref<DisplayObject>&, double x, double y);

    // Text forms
    static Text on生成StrByBitmapData(const Ref<Bitmap>&);
    static Ref<Bitmap> on生成BitmapData_From_Str(const Text&); // Null for a damaged text.
    // "int&5", "array&int&2&utf&a&null": what phones send. They write an "&" of a text as "＆" or "$".
    static Value onDecodeStringToAS(const Text&, bool isEscaped = true);

    // Outside
    static void onOpenNetURL(const Text& address);
    static bool isNetConnected();
    static void sendSME_checkPhoneNumber(const Value& callback, const Text& phone, const Text& code);

    // The settings of the service that sends the text messages.
    static inline Text smsAddress, smsAppId, smsTemplateId, smsAppKey;
};

template <>
Class& classOf<Tool_Function>();
