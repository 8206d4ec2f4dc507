document.title = '岚禾百货·OA 提醒'
