#include "shell/Tool_Function.h"

#include "assets/VertionVo.h"
#include "device/crypto.h"
#include "device/device.h"
#include "display/bitmap.h"
#include "net/Net_HttpRequest.h"
#include "object/console.h"
#include "object/json.h"
#include "object/numbers.h"
#include "object/random.h"
#include "object/statics.h"
#include "script/parser/DY.h"
#include "shell/Tool_ArrayUtils.h"
#include "shell/Tool_BitmapData.h"
#include "shell/Tool_ObjUtils.h"
#include "shell/warn.h"
#include "ui/Tools/AlertWindow.h"
#include "ui/Tools/Tool_ViewFit.h"
#include "ui/Tools/fitViewToScreen.h"
#include "wire/text_record.h"

#include <numbers>

REFLECT(Tool_Function, Object, onRunFunction, onNewClass, onNewClass_NoVer, getDefinationByName, getLastClassName,
    isTypeOf, addChildF, onForceConvertType, onChangeValuesByDic, onShowNetBadWindow, onDate_int_to_Date,
    onDate_String_to_Date, onDate_Data_to_String, onDate_getBetween, onColor_getRed, onColor_getGreen, onColor_getBlue,
    onColor_rgb, onColor_argb, onColor_计算反色, onGetLengthBetweenPoint, onGetAngleBetweenPoint, on点IN线段,
    on线段碰撞, onPointInEclipse, onHitTestEclipse, onWindowFitScreen, onFitViewToScreen, onTouchable, onRotationF,
    localToGlobal, globalToLocal, on生成StrByBitmapData, on生成BitmapData_From_Str, onDecodeStringToAS, onOpenNetURL,
    isNetConnected, sendSME_checkPhoneNumber, smsAddress, smsAppId, smsTemplateId, smsAppKey);

static const Statics statics(Lifetime::Run, Tool_Function::smsAddress, Tool_Function::smsAppId,
    Tool_Function::smsTemplateId, Tool_Function::smsAppKey);

// Callbacks, classes and types

Value Tool_Function::onRunFunction(const Value& callback, Arguments arguments)
{
    if (callback.isAbsent())
        return nullptr;
    if (const Function function = callback.function())
        return function.call(arguments);
    return callback.call("runWith", { Tool_ArrayUtils::getNewArrayFromPool(arguments) });
}

static void reportFailure(const Value& classOrName, const std::exception& error)
{
    warn({ "初始化【" + classOrName.toText() + "】类失败！" + error.what() });
}

Ref<Object> Tool_Function::onNewClass(const Value& classOrName, Arguments arguments)
{
    try {
        if (const Value object = VertionVo::onNewASCriptClass(classOrName, arguments); !object.isAbsent())
            return object.object();
    } catch (const std::exception& error) {
        reportFailure(classOrName, error);
        return nullptr;
    }
    return onNewClass_NoVer(classOrName, Tool_ArrayUtils::getNewArrayFromPool(arguments));
}

Ref<Object> Tool_Function::onNewClass_NoVer(const Value& classOrName, const Ref<List>& arguments)
{
    constexpr int most = 7;
    const Class* type = classOrName.isText() ? getDefinationByName(classOrName.text()) : classOrName.as<Class>();
    if (!type || (arguments && arguments->length() > most))
        return nullptr;
    try {
        return type->create(arguments ? Arguments(arguments->items) : Arguments());
    } catch (const std::exception& error) {
        reportFailure(classOrName, error);
        return nullptr;
    }
}

// No two classes have the same name, so that neither the package nor the context is needed.
Class* Tool_Function::getDefinationByName(const Text& name, const Value&) { return Class::named(name); }

Text Tool_Function::getLastClassName(const Value& value)
{
    if (value.isText())
        return nullptr;
    if (const auto* type = value.as<Class>())
        return type->name;
    return value.isAbsent() ? value.toText() : Text(value.type()->name);
}

bool Tool_Function::isTypeOf(const Value& value, Class* type) { return type && compiled(value).isA(*type); }

bool Tool_Function::isScript(const Value& value) { return value.as<DY>(); }

Value Tool_Function::compiled(const Value& value) { return isScript(value) ? value.object()->extended() : value; }

void Tool_Function::addChildF(const Value& parent, const Value& child)
{
    if (parent && child)
        parent.to<Container*>()->addChild(child.to<DisplayObject*>());
}

Value Tool_Function::onForceConvertType(const Value& value, const Text& type)
{
    if (type == "int")
        return value.integer();
    if (type == "str")
        return value.toText();
    if (type == "num")
        return value.isAbsent() ? 0 : value.number();
    warn({ "强制转化位置类型：" + type });
    return value;
}

void Tool_Function::onChangeValuesByDic(const Value& target, const Ref<Map>& values)
{
    if (target.isAbsent() || !values)
        return;
    const auto succeeds = [](const auto& action) {
        try {
            action();
            return true;
        } catch (const std::exception&) {
            return false;
        }
    };
    const Ref<List> names = values->keys(); // Setters may change the map.
    for (const Value& key : *names) {
        const Value value = values->get(key);
        if (!succeeds([&] { target.set(key, value); })
            && !(Tool_ObjUtils::hasFunction(target, "setValue") && succeeds([&] {
                   target.call("setValue", { key, value });
               })))
            warn({ target, "执行【on修改属性ByDic】出错：" + key.toText() });
    }
}

void Tool_Function::onShowNetBadWindow(const Value& reply, const Value& callback)
{
    if (!reply.isAbsent() && !reply["结果"].looselyEquals(false))
        return;
    const Value reason = reply["失败原因"];
    AlertWindow::showF(reason ? reason.text() : "失败！", nullptr, callback.function());
}

// Dates

namespace {

constexpr double aheadOfUTC = 8 * 3600000; // China's clocks, in milliseconds

std::optional<std::string_view> takeUpTo(std::string_view& text, std::string_view mark)
{
    const std::size_t end = text.find(mark);
    if (end == text.npos)
        return std::nullopt;
    const std::string_view taken = text.substr(0, end);
    text.remove_prefix(end + mark.size());
    return taken;
}

int toInteger(std::string_view text) { return toInt32(stringToNumber(text)); }

// Puts hours, minutes and seconds behind the date: "10时20分30秒", "10:20:30", or nothing. False for a damaged time.
bool readTime(std::string_view text, int (&fields)[7])
{
    if (const auto hours = takeUpTo(text, "时")) {
        const auto minutes = takeUpTo(text, "分");
        fields[3] = toInteger(*hours);
        fields[4] = toInteger(minutes.value_or(""));
        fields[5] = toInteger(takeUpTo(text, "秒").value_or(""));
        return minutes.has_value();
    }
    const Ref<List> parts = Text(text).characters()->split(":");
    const int count = parts->length() == 3 ? 3 : parts->length() > 1 ? 2 : 0;
    for (int index = 0; index < count; ++index)
        fields[3 + index] = parts->at(index).integer();
    return true;
}

} // namespace

Ref<Date> Tool_Function::onDate_int_to_Date(int milliseconds, int seconds)
{
    const Ref<Date> date = Date::at(seconds > 0 ? seconds * 1000.0 : milliseconds);
    Console::write(onDate_Data_to_String(date, true));
    return date;
}

Ref<Date> Tool_Function::onDate_String_to_Date(const Text& text)
{
    // The signs behind the year, the month and the day.
    constexpr std::string_view forms[][3]
        = { { "年", "月", "日" }, { "/", "/", " " }, { ".", ".", " " }, { "-", "-", " " } };
    for (const auto& marks : forms) {
        std::string_view rest = text;
        const auto year = takeUpTo(rest, marks[0]);
        if (!year || year->empty())
            continue;
        const auto month = takeUpTo(rest, marks[1]);
        const auto day = takeUpTo(rest, marks[2]);
        if (!month || !day)
            return nullptr;
        int fields[7] = { toInteger(*year), toInteger(*month) - 1, toInteger(*day) };
        return readTime(rest, fields) ? Date::at(Date::fromUTC(fields) - aheadOfUTC) : nullptr;
    }
    return nullptr;
}

Text Tool_Function::onDate_Data_to_String(const Ref<Date>& date, bool needUTC, bool useChinese)
{
    if (!date)
        return nullptr;
    const int fields[] = { needUTC ? date->getUTCFullYear() : date->getFullYear(),
        (needUTC ? date->getUTCMonth() : date->getMonth()) + 1, needUTC ? date->getUTCDate() : date->getDate(),
        needUTC ? date->getUTCHours() : date->getHours(), needUTC ? date->getUTCMinutes() : date->getMinutes(),
        needUTC ? date->getUTCSeconds() : date->getSeconds() };
    const std::string_view chinese[] = { "年", "月", "日", ":", ":", "" }, plain[] = { "-", "-", "", ":", ":", "" };
    std::string text;
    for (int index = 0; index < 6; ++index)
        text.append(std::to_string(fields[index])).append(useChinese ? chinese[index] : plain[index]);
    return text;
}

double Tool_Function::onDate_getBetween(const Ref<Date>& from, const Ref<Date>& to, const Text& 单位)
{
    constexpr double second = 1000, minute = 60 * second, day = 24 * 60 * minute;
    const auto count = [&](double unit) { // What begins meanwhile, by the clocks of China.
        return std::floor((to->time + aheadOfUTC) / unit) - std::floor((from->time + aheadOfUTC) / unit);
    };
    if (单位 == "天")
        return count(day);
    if (单位 == "时")
        return std::trunc(count(minute) / 60);
    if (单位 == "分")
        return count(minute);
    return 单位 == "秒" ? count(second) : 0;
}

unsigned Tool_Function::onColor_计算反色(unsigned color)
{
    return onColor_argb(1, 255 - onColor_getRed(color), 255 - onColor_getGreen(color), 255 - onColor_getBlue(color));
}

// Plane geometry

namespace {

std::vector<Point> cornersOf(const Ref<List>& polygon)
{
    std::vector<Point> corners;
    if (!polygon)
        return corners;
    if (polygon->at(0).isNumber())
        for (int index = 0; index + 1 < polygon->length(); index += 2)
            corners.push_back({ polygon->at(index).number(), polygon->at(index + 1).number() });
    else
        for (const Value& corner : *polygon)
            corners.push_back(Point::fromValue(corner));
    return corners;
}

double cross(const Point& a, const Point& b) { return a.x * b.y - b.x * a.y; }

bool areCrossing(const Point& a, const Point& b, const Point& c, const Point& d)
{
    return cross(b - a, c - a) * cross(b - a, d - a) <= 0 && cross(d - c, a - c) * cross(d - c, b - c) <= 0;
}

// Whether a line to the right crosses an odd number of edges.
bool isInside(const std::vector<Point>& corners, const Point& point)
{
    bool isOdd = false;
    for (std::size_t index = 0; index < corners.size(); ++index) {
        const Point &from = corners[index], &to = corners[(index + 1) % corners.size()];
        const bool isBeside = point.y > std::min(from.y, to.y) && point.y <= std::max(from.y, to.y)
            && point.x <= std::max(from.x, to.x);
        if (!isBeside)
            continue;
        const double edge = (point.y - from.y) * (to.x - from.x) / (to.y - from.y) + from.x;
        if (from.x == to.x || point.x <= std::trunc(edge))
            isOdd = !isOdd;
    }
    return isOdd;
}

bool hasCornerIn(const std::vector<Point>& corners, const std::vector<Point>& polygon)
{
    return std::ranges::any_of(corners, [&](const Point& corner) { return isInside(polygon, corner); });
}

} // namespace

int Tool_Function::onGetLengthBetweenPoint(const Point& a, const Point& b)
{
    const double x = std::trunc(a.x - b.x), y = std::trunc(a.y - b.y);
    return toInt32(std::sqrt(x * x + y * y));
}

int Tool_Function::onGetAngleBetweenPoint(const Point& from, const Point& to)
{
    const int x = toInt32(to.x - from.x), y = toInt32(to.y - from.y);
    if (y == 0)
        return x == 0 ? -1 : x > 0 ? 90 : 270;
    const double slant = std::atan(std::abs(double(x) / y)) * 180 / std::numbers::pi;
    if (y < 0)
        return static_cast<int>(x >= 0 ? slant : 360 - slant);
    return static_cast<int>(x >= 0 ? 180 - slant : 180 + slant);
}

bool Tool_Function::on点IN线段(double x1, double y1, double x2, double y2, double px, double py)
{
    return px >= std::min(x1, x2) && px <= std::max(x1, x2) && py >= std::min(y1, y2) && py <= std::max(y1, y2)
        && (x1 - x2) * (py - y2) == (px - x2) * (y1 - y2);
}

bool Tool_Function::on线段碰撞(double ax, double ay, double bx, double by, double cx, double cy, double dx, double dy)
{
    return areCrossing({ ax, ay }, { bx, by }, { cx, cy }, { dx, dy });
}

bool Tool_Function::onPointInEclipse(const Ref<List>& polygon, const Value& point, double px, double py)
{
    return isInside(cornersOf(polygon), point.isAbsent() ? Point{ px, py } : Point::fromValue(point));
}

bool Tool_Function::onHitTestEclipse(const Ref<List>& polygon, const Ref<List>& other)
{
    const std::vector<Point> a = cornersOf(polygon), b = cornersOf(other);
    if (hasCornerIn(a, b) || hasCornerIn(b, a))
        return true;
    for (std::size_t i = 1; i < a.size(); ++i)
        for (std::size_t j = 1; j < b.size(); ++j)
            if (areCrossing(a[i - 1], a[i], b[j - 1], b[j]))
                return true;
    return false;
}

// The display

void Tool_Function::onWindowFitScreen(const Ref<DisplayObject>& window, int type)
{
    if (type <= 4)
        Tool_ViewFit::onWindowFitScreen(window, type);
}

void Tool_Function::onFitViewToScreen(const Value& layout) { fitViewToScreen(layout); }

void Tool_Function::onTouchable(const Ref<DisplayObject>& object, bool needParent, bool needChild)
{
    if (!object)
        return;
    object->touchable(true);
    if (needParent && object->parent() && !object->parent()->touchable())
        onTouchable(object->parent(), true, false);
    if (needChild)
        for (const Ref<DisplayObject>& held : Tool_ObjUtils::heldBy(object.get()))
            onTouchable(held, false, true);
}

void Tool_Function::onRotationF(const Ref<DisplayObject>& object, double angle, const Text& unit)
{
    if (object)
        object->rotation(unit == "deg" ? angle * std::numbers::pi / 180 : angle);
}

Point Tool_Function::localToGlobal(const Ref<DisplayObject>& object, double x, double y)
{
    return object ? object->localToGlobal({ x, y }) : Point{ x, y };
}

Point Tool_Function::globalToLocal(const Ref<DisplayObject>& object, double x, double y)
{
    return object ? object->globalToLocal({ x, y }) : Point{ x, y };
}

// Text forms

Text Tool_Function::on生成StrByBitmapData(const Ref<Bitmap>& bitmap)
{
    return Crypto::toBase64(Tool_BitmapData::on变为ByteArray(bitmap)->data);
}

Ref<Bitmap> Tool_Function::on生成BitmapData_From_Str(const Text& text)
{
    const std::optional<std::string> bytes = Crypto::fromBase64(text);
    return bytes ? Tool_BitmapData::on生成BD_FromBytes(make<Bytes>(*bytes)) : nullptr;
}

Value Tool_Function::onDecodeStringToAS(const Text& text, bool isEscaped) { return readTextRecord(text, isEscaped); }

// Outside

void Tool_Function::onOpenNetURL(const Text& address) { Device::current().openAddress(address.string()); }

bool Tool_Function::isNetConnected()
{
    const auto isReal = [](const NetworkInterface& connection) {
        const Text name = Text(connection.name).toLower();
        return connection.isActive && !name.contains("vmware") && !name.contains("pseudo") && name != "asix0"
            && name != "rndis0" && name != "ecm0";
    };
    return std::ranges::any_of(Device::current().network().interfaces(), isReal);
}

void Tool_Function::sendSME_checkPhoneNumber(const Value& callback, const Text& phone, const Text& code)
{
    const Text random = Value(Random::below(100000)).toText();
    const Value time = std::floor(Device::current().now() / 1000);
    const Text secret = "appkey=" + smsAppKey + "&random=" + random + "&time=" + time.toText() + "&mobile=" + phone;
    const Ref<Map> message
        = record({ { "params", list({ code }) }, { "tel", record({ { "mobile", phone }, { "nationcode", "86" } }) },
            { "time", time }, { "tpl_id", Value(smsTemplateId).number() }, { "sig", Crypto::sha256(secret) } });
    const Function onReply = [callback](const Text& reply) {
        const bool isSent = reply.contains("OK");
        onRunFunction(
            callback, { isSent ? record({ { "结果", true } }) : record({ { "结果", false }, { "失败原因", reply } }) });
    };
    make<Net_HttpRequest>(
        smsAddress + "?sdkappid=" + smsAppId + "&random=" + random, writeJson(message), onReply, true);
}
