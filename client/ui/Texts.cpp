/*
 * Finds the words for a key, first in a resource that the director keeps, then in the table of
 * this file. The shorter text is the longer one with "main" as its resource, so both follow the
 * same order. They return references and copy nothing; those into the table hold as long as the
 * program runs.
 */
#include "ui/Texts.h"

#include <unordered_map>

namespace {

// A key may stand here once only: of two entries with the same key the map keeps one and says
// nothing. The marks %s and %d are returned unfilled, so a new wording has to keep their number,
// order and kind: "room_join_ask" takes a text and then a number.
const std::unordered_map<std::string, std::string> OwnWords{
    // clang-format off
    // Every room
    {"input_shares", "份额: "},
    {"input_total", "总量: "},

    // The way in
    {"load_waits", "网络不太顺畅，会自动重试"},
    {"wish_waits", "网络不太顺畅，连上后会自动完成"},

    // The lobby
    {"version_newer", " 点击升级"},

    // Wealth, purchases and items
    {"missing_coins", "还差 %s 金币。"},

    // Pages and ads
    {"page_ask", "%s\n\n这个网址是别的玩家发来的。\n要在浏览器中打开吗？"},
    {"page_unclear", "看不出这个网址通向哪里，没有打开"},

    // Rooms and matches
    {"finish_round_first", "这一局还没有打完，打完再去吧"},
    {"round_over", "那一局已经结束了，在这里可以再来一局"},
    {"dealt_again", "没有人叫地主，重新发牌"},
    {"no_tables", "这个游戏还没有开桌，先玩别的吧"},
    {"room_join_ask", "%s\n\n要进房间 %d 吗？"},
    {"room_game", "%s · 每家封顶 %s 金币"},
    {"room_unknown", "暂时查不到底分和房费"},
    {"match_join_ask", "%s\n\n要去比赛吗？"},
    {"match_unknown", "暂时查不到这场比赛的底分"},
    {"match_stake", "底分 %d"},
    {"room_remove_ask", "解散房间 %s 吗？\n正在打的一局会打完，然后大家都得离开。"},
    {"room_remove_rounds", "还有 %s 局没打，付过的房费不退。"},
    {"room_remove_first", "如果第一局正在打，房费照收。"},
    {"rank_own", "我的名次 %d"},
    {"create_room_required", "[%s] 必选*"},
    {"match_text_played", "等待结果"},

    // Friends and chats
    {"request_friend_ask", "是否加为好友？"},
    {"withdraw_friend_ok", "已撤回好友申请"},
    {"delete_friend_ask", "删除好友“%s”吗？\n以后要对方同意，才能再成为好友。"},
    {"contacts_nu", "好友申请"},
    {"contacts_r", "游戏房间"},
    {"contacts_mm", "比赛房间"},
    {"contacts_sg", "系统群组"},
    {"contacts_g", "我的群组"},
    {"contacts_u", "我的好友"},

    // The chat and its panels
    {"chat_gone", "这个聊天已经解散，或者您已经不在里面了"},
    {"chat_only_quotes", "只有引号或反斜杠，发不出去"},
    {"chat_waits", "网络不太顺畅，连上后会自动发出"},
    {"chat_sending", "正在发送"},
    {"chat_failed", "没有发出"},
    {"chat_no_file", "这个文件已经找不到了，请重新发一次"},
    {"gift_waiting", "一份礼物"},
    {"gift_unanswered", "不知道这份礼物有没有送到，点一下再送一次"},
    {"pulltoload_tip", "上拉可加载"},

    // Groups, cards and reports
    {"group_nobody_chosen", "没有选择数据"},
    {"group_create_ok", "创建群组成功"},
    {"group_add_ok", "已加入群组"},
    {"group_remove_ok", "已移出群组"},
    {"group_leave_ok", "退出群组成功"},
    {"group_dissolve_ask", "解散“%s”吗？\n所有人都会离开，聊天记录也找不回来。"},
    {"group_dissolve_ok", "解散群组成功"},
    {"social_givescore_all", "全部"},
    {"social_givescore_all_ask", "要把全部 %d 金币都送出去吗？"},

    // Posts
    {"picture_uploading", "图片上传中…"},
    {"sharemsg14", "这条动态已经不在了"},

    // Profile, items, inbox and histories
    {"page_number", "第 %d 页"},
    {"buy_style_ask", "是否购买该背景样式"},
    {"use_style_ask", "是否使用该背景样式"},

    // Rewards, shop and earnings
    {"no_browser", "这台设备打不开网页"},
    {"earn_amount", "金额: %s"},
    {"earn_time", "时间: %s"},
    {"earn_asked", "正在申请中"},
    {"earn_settled", "结算完成"},
    {"earn_deleted", "记录被删除"},
    {"earn_share", "收益: %s"},
    {"earn_order", "[%s] %s 购买%s"},
    {"earn_inviter", "我的邀请人: %s"},
    {"earn_invitation", "邀请好友"},
    {"earn_save_ask", "保存二维码到本地相册？"},

    // Invitations and voice. The "send" texts are orders for the phone.
    {"invite_wechat_sendsession", "sendSession url %s 我在玩%s游戏,一起来玩吧 %s"},
    {"invite_wechat_sendtimeline", "sendTimeline url %s 我在玩%s游戏,一起来玩吧 %s"},

    // What a desktop cannot do as a phone does
    {"desktop_no_microphone", "没有找到麦克风，先打字聊吧"},
    {"desktop_no_camera", "这台电脑没有摄像头，选一张现成的图片吧"},
    {"desktop_no_scan", "电脑上不能扫二维码，请直接输入对方的号码"},
    {"desktop_enough_uploads", "今天发的图片和语音已经够多了，明天再来吧"},
    {"desktop_no_upload", "图片没能上传，请换一张 JPG 或 PNG 图片试试"},
    {"desktop_no_choice", "这里不能选图片"},
    {"desktop_no_pictures", "还没有图片。\n把 JPG 或 PNG 图片放进这个文件夹，再打开这里：\n\n%s"},
    {"desktop_picture_name", "邀请码 %d.png"},
    {"desktop_picture_kept", "图片已保存到图片文件夹"},
    {"desktop_picture_lost", "图片没能保存"},
    // clang-format on
};

} // namespace

const std::string& ui::text(const std::string& key) { return text("main", key); }

// The table is searched by the key alone, whatever the resource: if that of a card table lacks
// "no_browser", the words from here appear there too.
const std::string& ui::text(const std::string& resource, const std::string& key) {
    const std::string& given = qel::QELDirector::getInstance()->getResource(resource, key);
    // An empty text counts as a missing one, so a resource can replace words of the table but not
    // blank them out.
    if (!given.empty()) return given;
    const auto own = OwnWords.find(key);
    // Both sides are lvalues of the same type, so this yields a reference and no temporary that
    // would be gone after the return. For a key that neither place knows, it is the director's
    // empty string.
    return own == OwnWords.end() ? given : own->second;
}
