console.log('[start] nothing to start yet');
